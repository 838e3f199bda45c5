import { baseLanguage } from './baseLanguage'
import { collapseRepeatedPhrasesInLine } from './repeatedPhrases'

export { collapseRepeatedPhrasesInLine }

/** Where "um" is a word: a preposition in the first three, "one" in Portuguese, "mind" in the Slavic ones. */
const UM_LEXICAL_LANGUAGES = ['de', 'lb', 'is', 'pt', 'cs', 'sk', 'sl', 'hr', 'bs', 'sr']

/** Signs that a text of unknown language is German or Portuguese. */
const UM_LEXICAL_TEXT =
  /[äöüßãõç]|(?<!\p{L})(?:ist|und|ich|nicht|der|die|das|wir|sie|zu|mit|auf|für|não|uma|você|está|eu|isso)(?!\p{L})/iu

/** A sound tied to its neighbour is none of its own: "uh-huh", "mm-hmm", "anna@uh.edu", "hh:mm". */
const NOT_TIED_BEFORE = String.raw`(?<![\p{L}\p{N}]|[\p{L}\p{N}][-.:@/])`
const NOT_TIED_AFTER = String.raw`(?![\p{L}\p{N}]|[-.:@/][\p{L}\p{N}])`

const UM_PAUSE_AFTER = String.raw`[ \t]*(?:,|…|\.\.\.|—|–|-(?=[ \t]))`

const UM_SENTENCE_START = String.raw`^|\n[ \t]*|[.!?…]["»”’')\]]*[ \t]+`

const SENTENCE_END = String.raw`[ \t]*[.!?]+(?=\s|$)`

/** The look-ahead in front keeps the look-behinds away from every other place, where long runs of blanks are slow. */
const UM_CANDIDATE = new RegExp(
  String.raw`(?=um)(?<!['’])${NOT_TIED_BEFORE}(?<=(?<start>${UM_SENTENCE_START})|)(?<=(?<mark>[,;:—–-][ \t]*)|)` +
    `um(?!['’])${NOT_TIED_AFTER}(?:(?<pause>${UM_PAUSE_AFTER})|(?<end>${SENTENCE_END}))?`,
  'giu',
)

/** The stop of ".env" and ".5" belongs to the word behind it, so the rules for punctuation must not see it. */
const FULL_STOP = String.raw`(?:(?<!\s)\.|\.(?![\p{L}\p{N}]))`
const MARK = `(?:[,;:!?]|${FULL_STOP})`

const BLANKS_BEFORE_MARK = new RegExp(String.raw`(?<![ \t])[ \t]+(?=${MARK})`, 'gu')
const COMMA_BEFORE_SENTENCE_END = new RegExp(String.raw`[,;][ \t]*(?=[!?]|${FULL_STOP})`, 'gu')
/** The last group tells whether a word follows directly, which must not grow together with the one before. */
const RUN_OF_MARKS = new RegExp(String.raw`([,.;:!?])((?:\s*${MARK})+)(?=([\p{L}\p{N}])?)`, 'gu')

/** Hesitations that leave their capital to the next word when they open a sentence. "um" does so by its own rule. */
const SENTENCE_START_HESITATIONS = /^(?:э|э-э|эм+|ээ+|мм+|хм+|umm+|uhm*|uh+|hmm+|mm+|erm+|äh+|ähm+|euh+)$/iu

const DRAWN_OUT_SOUND = /[aeoumаоуыэм]/iu

/** "5 mm" is a length. */
const NO_MILLIMETRES = String.raw`(?!(?:mm|мм)(?!\p{L})(?<=\p{N}\s+(?:mm|мм)))`

const hesitation = (sounds: string, flags: string) =>
  new RegExp(`${NOT_TIED_BEFORE}${NO_MILLIMETRES}(?:${sounds})${NOT_TIED_AFTER}`, flags)

const DOUBLED_SOUND = hesitation(String.raw`(?<!['’])(${DRAWN_OUT_SOUND.source})\1+(?!['’])`, 'giu')
const UMM = hesitation('(?:umm+|uhm+)(?!$)', 'giu')
const LOWER_CASE_FILLERS = hesitation('uh+|erm+|euh+|ah+|ehh+|hmm+|mm+', 'gu')
/** Stays where "um" is a word, since southern Germans say "das ist eh klar", and where it asks: "Nice, eh?" */
const EH = hesitation(String.raw`eh(?!\s*\?)`, 'gu')
const RUSSIAN_HESITATIONS = hesitation('эм+|ээ+|э(?:-э)+|а(?:-а)+|мм+|хм+', 'giu')
/** An "э" that opens a clause. Inside one it may be a word that was heard badly. */
const ISOLATED_E = /э(?<=(?:^|[([{'"“‘.,!?;:—–-]\s*)э)(?=\s+\p{L}|[,;:!?—–]|-(?!\p{L}))/giu

/** A "ja" goes with the hesitation only when the sentence goes on: alone it is the answer. */
const GERMAN_CLUSTERS =
  /(?<!\p{L})(?:also[\s,;:—–-]+)?(?:äh+|ähm+)(?:[\s,;:—–-]+(?:ja|okay|ok)(?=[\s,;:—–-]+[\p{L}\p{N}]))?(?!\p{L})/giu

/** A line that recognisers learned from subtitles and write into silence. */
const SUBTITLE_CREDIT =
  /(?:^|(?<![\s.!?;:—–-])[\s.!?;:—–-]+)субтитры\s+(?:создавал|создал|сделал|подготовил)(?:\s+[\p{L}\p{N}_-]+){0,3}(?=$|[\s.!?;:—–-])/giu

const capitalise = (text: string) => text.replace(/^\p{Ll}/u, (letter) => letter.toUpperCase())

const isRecognised = (language: string | null | undefined) => /^[a-z]{2,3}$/.test(baseLanguage(language))

function umIsWord(text: string, language: string | null | undefined): boolean {
  return isRecognised(language) ? UM_LEXICAL_LANGUAGES.includes(baseLanguage(language)) : UM_LEXICAL_TEXT.test(text)
}

/** Takes out the filler "um" wherever the language has no such word, and only at a pause when the language is unknown. */
export function removeFillerUm(text: string, language?: string | null): string {
  if (!text || umIsWord(text, language)) return text
  const recognised = isRecognised(language)

  let result = ''
  let position = 0
  let capitalDue = false
  for (const { 0: found, index, groups = {} } of text.matchAll(UM_CANDIDATE)) {
    const { start, mark, pause, end } = groups
    if (found.startsWith('UM') || (!pause && !recognised)) continue
    const between = text.slice(position, index)
    result += capitalDue ? capitalise(between) : between
    capitalDue = start !== undefined || (capitalDue && between === '')
    // A hesitation that is a whole sentence takes its mark along, and its line if nothing else stands there.
    position = index + (capitalDue || (mark && pause) ? found.length : 'um'.length)
    const gap = end && (result === '' || result.endsWith('\n')) ? /\s/ : /[ \t]/
    while (gap.test(text.charAt(position))) position++
  }
  if (position === 0) return text
  const rest = text.slice(position)
  result += capitalDue ? capitalise(rest) : rest

  return result
    .replace(BLANKS_BEFORE_MARK, '')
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

/** "э-э", "m-m" and "aaa" go; the "I" of "I-I think" is a word and stays once, like the word of "b-b-but". */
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
      // The comma that a hesitation leaves at the front of a line would pull the line up to the mark before it.
      .replace(/(?<=\n)[ \t]+[,.;:!?]+(?=[ \t])/g, '')
  )
}

function tidyPunctuation(text: string): string {
  return text
    .replace(BLANKS_BEFORE_MARK, '')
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
}

/** Turns a literal transcript into what the speaker meant: no hesitations, stutters or loops. Line breaks stay. */
export function cleanupDisfluencies(text: string, { language }: { language?: string | null } = {}): string {
  if (!text) return text
  const spoken = dropHesitations(dropStutters(handOnCapitals(rejoinContractions(text))), language)
  return tidyPunctuation(spoken.split('\n').map(collapseRepeatedPhrasesInLine).join('\n'))
}
