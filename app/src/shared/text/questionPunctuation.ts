import { baseLanguage } from './baseLanguage'
import type { QuestionRules } from './questionRules/patterns'
import { RULES } from './questionRules/rules'
import { dotContinuesSentence } from './sentenceEnds'
import { guessTextLanguage } from './textLanguageGuess'

interface SentencePart {
  body: string
  /** The sentence's final punctuation; empty if a paragraph ends without any. */
  marks: string
  /** The white space up to the next sentence. */
  gap: string
}

interface QuestionCue {
  strength: 'strong' | 'weak'
  /** The offset in the body where the question begins, after quotes, brackets and leaders. */
  coreStart: number
}

const SENTENCE_STOP = /([.!?…。！？؟।]+)(\s*)|\n\s*/gu
/** Marks that end a sentence even when no whitespace follows. */
const ALWAYS_END = /^[。！？؟।]/u
const QUESTION_OR_STOP = /[?!…！？؟]/u
const OPENING_MARKS = /^[\s"'«“„‘([]+/u
// The look-behind prevents quadratic backtracking on a long run of these characters.
const TRAILING_MARKS = /(?<![\s,;:—–-])[\s,;:—–-]+$/u

/** Adds the question marks that the on-device recogniser omits, based only on the words of each sentence. */
export function punctuateQuestions(text: string, language?: string | null): string {
  if (!text) return text
  const rules = RULES.get(baseLanguage(language)) ?? guessRules(text)
  if (!rules) return text
  return splitSentences(text)
    .map((part) => punctuate(part, rules))
    .join('')
}

/**
 * "Es", "los" and "al" are also words or names elsewhere ("Jetzt geht es los"), so a guess needs one of these signs
 * before it puts "¿" into a text.
 */
const CLEARLY_SPANISH = /[áéíóúñ¿¡]|(?<!\p{L})(?:el|que|una|por|para|con|del|muy|pero|tengo|puedes)(?!\p{L})/iu

function guessRules(text: string): QuestionRules | undefined {
  const rules = RULES.get(guessTextLanguage(text) ?? '')
  return rules?.opening && !CLEARLY_SPANISH.test(text) ? undefined : rules
}

function punctuate({ body, marks, gap }: SentencePart, rules: QuestionRules): string {
  const unchanged = body + marks + gap
  if (!body.trim() || QUESTION_OR_STOP.test(marks)) return unchanged
  const cue = classify(body, rules)
  if (!cue || (marks && cue.strength === 'weak')) return unchanged
  const { opening = '', mark = '?' } = rules
  const lead = body.slice(0, cue.coreStart)
  const question = body.slice(cue.coreStart).replace(TRAILING_MARKS, '')
  return lead + (question.startsWith(opening) ? '' : opening) + question + mark + gap
}

/** Splits a text into sentences. Concatenating the parts reproduces the text exactly. */
function splitSentences(text: string): SentencePart[] {
  const parts: SentencePart[] = []
  let from = 0
  for (const { index, 0: stop, 1: marks = '', 2: gap = stop } of text.matchAll(SENTENCE_STOP)) {
    const end = index + stop.length
    // A mark directly followed by text does not end the sentence, as in "3.5".
    if (!gap && end < text.length && !ALWAYS_END.test(marks)) continue
    if (marks === '.' && dotContinuesSentence(text, index)) continue
    parts.push({ body: text.slice(from, index), marks, gap })
    from = end
  }
  if (from < text.length) parts.push({ body: text.slice(from), marks: '', gap: '' })
  return parts
}

function classify(body: string, rules: QuestionRules): QuestionCue | undefined {
  const core = skipLeaders(body.replace(OPENING_MARKS, ''), rules)
  const coreStart = body.length - core.length
  const text = core.replace(TRAILING_MARKS, '')
  if (!text) return undefined

  const statement = statementLength(text, rules)
  const opensQuestion = (cue: RegExp) => {
    const match = cue.exec(text)
    if (!match || match.index < statement) return false
    // An opening cue directly before a comma is a discourse marker: "Weißt du, ich habe nachgedacht".
    return match.index > 0 || text[match[0].length] !== ','
  }
  if (rules.strong.some(opensQuestion)) return { strength: 'strong', coreStart }
  const asks =
    (rules.wh && !/[,;]/.test(text) && opensQuestion(rules.wh)) ||
    (rules.ask && !rules.answers?.test(body.slice(0, coreStart)) && opensQuestion(rules.ask))
  return asks ? { strength: 'weak', coreStart } : undefined
}

function skipLeaders(text: string, rules: QuestionRules): string {
  let rest = text
  for (;;) {
    const leader = rules.leaders?.exec(rest)?.[0]
    if (!leader || Math.max(statementLength(rest, rules), openingCueLength(rest, rules)) > leader.length) return rest
    rest = rest.slice(leader.length)
  }
}

/** A leader can be the beginning of a longer cue, as "da" is in "Da li dolaziš". */
const openingCueLength = (text: string, { strong, wh }: QuestionRules) =>
  longestMatch(
    text,
    [...strong, ...(wh ? [wh] : [])].filter((cue) => cue.source.startsWith('^')),
  )

const statementLength = (text: string, { statements = [] }: QuestionRules) => longestMatch(text, statements)

const longestMatch = (text: string, patterns: readonly RegExp[]) =>
  Math.max(0, ...patterns.map((pattern) => pattern.exec(text)?.[0].length ?? 0))
