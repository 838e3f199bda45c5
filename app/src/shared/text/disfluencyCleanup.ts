import { baseLanguage } from './baseLanguage'
import { collapseRepeatedPhrasesInLine } from './repeatedPhrases'
import { DOT_OF_WORD } from './sentenceEnds'
import { guessTextLanguage } from './textLanguageGuess'

export { collapseRepeatedPhrasesInLine }

/** Languages in which "um" is a word: a preposition in the first three, "one" in Portuguese, "mind" in the rest. */
const UM_LEXICAL_LANGUAGES = ['de', 'lb', 'is', 'pt', 'cs', 'sk', 'sl', 'hr', 'bs', 'sr']

/** Signs of German and Portuguese. */
const UM_LEXICAL_WORDS = 'ist|und|ich|nicht|der|das|wir|sie|uns|zu|mit|auf|für|não|uma|você|isso'
const UM_LEXICAL_CLAUSE = new RegExp(String.raw`(?<!\p{L})(?:${UM_LEXICAL_WORDS})(?!\p{L})`, 'iu')
/** In a text of unknown language, letters and words that other languages share count too. */
const UM_LEXICAL_TEXT = new RegExp(
  String.raw`[äöüßãõç]|(?<!\p{L})(?:${UM_LEXICAL_WORDS}|die|está|eu|de)(?!\p{L})`,
  'iu',
)

/** A sound attached to other text is not a filler: "uh-huh", "mm-hmm", "anna@uh.edu", "hh:mm". */
const NOT_TIED_BEFORE = String.raw`(?<![\p{L}\p{N}]|[\p{L}\p{N}][-.:@/])`
const NOT_TIED_AFTER = String.raw`(?![\p{L}\p{N}]|[-.:@/][\p{L}\p{N}])`

const UM_PAUSE_AFTER = String.raw`[ \t]*(?:,|…|\.\.\.|—|–|-(?=[ \t]))`

const UM_SENTENCE_START = String.raw`^|\n[ \t]*|[.!?…]["»”’')\]]*[ \t]+`

const OPENING_QUOTE_OR_BRACKET = String.raw`[(\[«„]|(?:^|\s)["“]`

const SENTENCE_END = String.raw`[ \t]*[.!?]+(?=\s|$)`

/** The leading look-ahead limits the look-behinds to positions with an "um"; they are slow on long runs of spaces. */
const UM_CANDIDATE = new RegExp(
  String.raw`(?=um)(?<!['’])${NOT_TIED_BEFORE}(?<=(?<start>${UM_SENTENCE_START})|)(?<=(?<mark>[,;:—–-][ \t]*)|)` +
    `(?<=(?<quote>${OPENING_QUOTE_OR_BRACKET})|)` +
    `um(?!['’])${NOT_TIED_AFTER}(?:(?<pause>${UM_PAUSE_AFTER})|(?<end>${SENTENCE_END}))?`,
  'giu',
)

/** The dot in ".env" and ".5" belongs to the following word, so the punctuation rules must ignore it. */
const FULL_STOP = String.raw`(?:(?<!\s)\.|\.(?![\p{L}\p{N}]))`
const MARK = `(?:[,;:!?]|${FULL_STOP})`

const SPACES_BEFORE_MARK = new RegExp(String.raw`(?<![ \t])[ \t]+(?=${MARK})`, 'gu')
const COMMA_BEFORE_SENTENCE_END = new RegExp(String.raw`[,;][ \t]*(?=[!?]|${FULL_STOP})`, 'gu')
/**
 * The mark after a dot that is part of the word is not a duplicate: "etc., and". The last group captures a directly
 * following word, which must not be merged with the previous one.
 */
const RUN_OF_MARKS = new RegExp(
  String.raw`(?!${DOT_OF_WORD}[,;:!?])([,.;:!?])((?:\s*${MARK})+)(?=([\p{L}\p{N}])?)`,
  'gu',
)

/** When one of these starts a sentence, the next word is capitalised instead. "um" is handled by `removeFillerUm`. */
const SENTENCE_START_HESITATIONS = /^(?:э|э-э|эм+|ээ+|мм+|хм+|umm+|uhm*|uh+|hmm+|mm+|erm+|äh+|ähm+|euh+)$/iu

const DRAWN_OUT_SOUND = /[aeoumаоуыэм]/iu

/** "5 mm" is a length. */
const NO_MILLIMETRES = String.raw`(?!(?:mm|мм)(?!\p{L})(?<=\p{N}\s+(?:mm|мм)))`

const hesitation = (sounds: string, flags: string) =>
  new RegExp(`${NOT_TIED_BEFORE}${NO_MILLIMETRES}(?:${sounds})${NOT_TIED_AFTER}`, flags)

const DOUBLED_SOUND = hesitation(String.raw`(?<!['’])(${DRAWN_OUT_SOUND.source})\1+(?!['’])`, 'giu')
const UMM = hesitation('(?:umm+|uhm+)(?!$)', 'giu')
const LOWER_CASE_FILLERS = hesitation('uh+|erm+|euh+|ah+|ehh+|hmm+|mm+', 'gu')
/** Kept in languages where "um" is a word (German "das ist eh klar") and as a question tag ("Nice, eh?"). */
const EH = hesitation(String.raw`eh(?!\s*\?)`, 'gu')
const RUSSIAN_HESITATIONS = hesitation('эм+|ээ+|э(?:-э)+|а(?:-а)+|мм+|хм+', 'giu')
/** An "э" at the start of a clause. In the middle of a clause it may be a misheard word. */
const ISOLATED_E = /э(?<=(?:^|[([{'"“‘.,!?;:—–-]\s*)э)(?=\s+\p{L}|[,;:!?—–]|-(?!\p{L}))/giu

/** A "ja" is removed with the hesitation only if the sentence continues; on its own it is the speaker's answer. */
const GERMAN_CLUSTERS =
  /(?<!\p{L})(?:also[\s,;:—–-]+)?(?:äh+|ähm+)(?:[\s,;:—–-]+(?:ja|okay|ok)(?=[\s,;:—–-]+[\p{L}\p{N}]))?(?!\p{L})/giu

/** A subtitle credit that recognisers hallucinate during silence. */
const SUBTITLE_CREDIT =
  /(?:^|(?<![\s.!?;:—–-])[\s.!?;:—–-]+)субтитры\s+(?:создавал|создал|сделал|подготовил)(?:\s+[\p{L}\p{N}_-]+){0,3}(?=$|[\s.!?;:—–-])/giu

const capitalise = (text: string) => text.replace(/^\p{Ll}/u, (letter) => letter.toUpperCase())

const isRecognised = (language: string | null | undefined) => /^[a-z]{2,3}$/.test(baseLanguage(language))

/** "MIT" is not the German "mit". */
const withoutAcronyms = (text: string) => text.replace(/\p{Lu}{2,}/gu, '')

function umIsWord(text: string, language: string | null | undefined): boolean {
  return isRecognised(language)
    ? UM_LEXICAL_LANGUAGES.includes(baseLanguage(language))
    : UM_LEXICAL_TEXT.test(withoutAcronyms(text))
}

/** Whether the sentence around the "um" is German or Portuguese, as speakers of two languages mix them. */
function isLexicalClause(text: string, index: number): boolean {
  const before = text.slice(Math.max(0, index - 40), index).split(/[.!?…\n]/)
  const after = text.slice(index, index + 40).split(/[.!?…\n]/)
  return UM_LEXICAL_CLAUSE.test(withoutAcronyms(`${before.at(-1)}${after[0]}`))
}

/** Whether a text without a known language seems to be in another one than English. "Um" itself looks Portuguese. */
function seemsForeign(text: string): boolean {
  const guess = guessTextLanguage(text.replace(/(?<!\p{L})um(?!\p{L})/giu, ''))
  return guess !== null && guess !== 'en'
}

/**
 * Removes the filler "um" unless it is a word in the language. If the language is unknown, only an "um" followed by a
 * pause is removed, and in a text that is not English only at the start of a sentence.
 */
export function removeFillerUm(text: string, language?: string | null): string {
  if (!text || umIsWord(text, language)) return text
  const recognised = isRecognised(language)
  const isForeign = !recognised && /um/i.test(text) && seemsForeign(text)

  let result = ''
  let position = 0
  let capitalDue = false
  for (const { 0: found, index, groups = {} } of text.matchAll(UM_CANDIDATE)) {
    const { start, mark, quote, pause, end } = groups
    if (found.startsWith('UM')) continue
    if (recognised ? isLexicalClause(text, index) : !pause || (isForeign && start === undefined)) continue
    const between = text.slice(position, index)
    result += capitalDue ? capitalise(between) : between
    capitalDue = start !== undefined || (quote !== undefined && found.startsWith('U')) || (capitalDue && between === '')
    // If the filler is a whole sentence, remove its punctuation too, and its line if that leaves it empty.
    position = index + (capitalDue || ((mark || quote) && pause) ? found.length : 'um'.length)
    const gap = end && (result === '' || result.endsWith('\n')) ? /\s/ : /[ \t]/
    while (gap.test(text.charAt(position))) position++
  }
  if (position === 0) return text
  const rest = text.slice(position)
  result += capitalDue ? capitalise(rest) : rest

  return result
    .replace(SPACES_BEFORE_MARK, '')
    .replace(COMMA_BEFORE_SENTENCE_END, '')
    .replace(/:[ \t]*[.!?]+(?=\s|$)/g, ':')
    .replace(/[ \t]{2,}/g, ' ')
    .replace(/[ \t]+$/gm, '')
}

function rejoinContractions(text: string): string {
  return text.replace(/(?=['’])(?<=\b\p{L}+)['’]\s+(ll|re|ve|d|m|s|t)\b/giu, "'$1")
}

function handOnCapitals(text: string): string {
  return text.replace(/(?=\p{Lu})(?<=^|[.!?…]\s+|\n\s*)([\p{L}-]+)[,.;:—–-]?\s+(\p{Ll})/gu, (stretch, token, next) =>
    SENTENCE_START_HESITATIONS.test(token) ? next.toUpperCase() : stretch,
  )
}

/** Removes sounds such as "э-э", "m-m" and "aaa", and reduces "I-I think" to "I think" and "b-b-but" to "but". */
function dropStutters(text: string): string {
  return text
    .replace(/(?<!\p{L}|\p{L}-)(\p{L})(?:[-–—]+\1)+(?!-?\p{L})/gu, (_, letter) =>
      DRAWN_OUT_SOUND.test(letter) ? ' ' : letter,
    )
    .replace(/(?<!\p{L}|\p{L}-)(\p{L})(?:-\1)+-(?=\1)/gu, '')
    .replace(DOUBLED_SOUND, (sound) => (sound === sound.toUpperCase() ? sound : ' '))
}

function dropHesitations(text: string, language: string | null | undefined): string {
  return (
    removeFillerUm(text.replace(UMM, ''), language)
      .replace(LOWER_CASE_FILLERS, ' ')
      .replace(EH, umIsWord(text, language) ? '$&' : ' ')
      .replace(GERMAN_CLUSTERS, ' ')
      .replace(SUBTITLE_CREDIT, ' ')
      .replace(RUSSIAN_HESITATIONS, ' ')
      .replace(ISOLATED_E, '')
      // A comma left at the start of a line would later be merged with the previous line's mark, losing the line break.
      .replace(/(?<=\n)[ \t]+[,.;:!?]+(?=[ \t])/g, '')
  )
}

function tidyPunctuation(text: string): string {
  return (
    text
      // The comma of a removed sound: "ca. äh, fünf". Directly after the dot of an abbreviation a comma stays.
      .replace(/(?<=\.)[ \t]+[,;]/g, '')
      .replace(SPACES_BEFORE_MARK, '')
      .replace(/[ \t]{2,}/g, ' ')
      .replace(/[ \t]+\n/g, '\n')
      .replace(/\n[ \t]+/g, '\n')
      .replace(COMMA_BEFORE_SENTENCE_END, '')
      .replace(RUN_OF_MARKS, (_, first, others, word) => {
        const gap = /\s+/.exec(others)?.[0] ?? (first === '.' ? ' ' : '')
        return word ? first + gap : first
      })
      .replace(/(?=[,.;:!?])(?<=(?:^|[\n\r])\s*)[,.;:!?]+(?:[ \t]+|(?=\s|$))/g, '')
      .replace(/[,;]+\s*$/, '')
      .trim()
  )
}

/** Removes hesitations, stutters and repeated phrases from a literal transcript. Line breaks are kept. */
export function cleanupDisfluencies(text: string, { language }: { language?: string | null } = {}): string {
  if (!text) return text
  const spoken = dropHesitations(dropStutters(handOnCapitals(rejoinContractions(text))), language)
  return tidyPunctuation(spoken.split('\n').map(collapseRepeatedPhrasesInLine).join('\n'))
}
