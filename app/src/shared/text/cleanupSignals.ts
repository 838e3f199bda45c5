/**
 * Predicates that help decide whether a dictated text goes to a cleanup model. A match does not change the text, so
 * false positives are acceptable.
 */
import { AFTER, alternation, anyOf, asText, BEFORE, ofAllLanguages } from './phrases'
import { DOT_OF_WORD } from './sentenceEnds'
import { CORRECTION_WORDS } from './signalWords/corrections'

export { likelyEmailDetected } from './emailDetection'
export { likelyListDetected } from './listDetection'

const LETTER_OR_NUMBER = '[\\p{L}\\p{N}]'

const CLEAR_CORRECTIONS = anyOf(ofAllLanguages(CORRECTION_WORDS, 'phrases'))

/** "Monday, no, Tuesday" and "Monday - oh, no - Tuesday". */
const SET_OFF_NEGATION = new RegExp(
  `${LETTER_OR_NUMBER}[ \\t]*[,.;:!?…—–-]+\\s*` +
    `(?:${alternation(ofAllLanguages(CORRECTION_WORDS, 'interjections'))}[ \\t,]+)?` +
    `${alternation(ofAllLanguages(CORRECTION_WORDS, 'negations'))}[ \\t]*[,.…—–-]+\\s*(?=${LETTER_OR_NUMBER})`,
  'iu',
)

/** Matches a correction marker, except the "sorry" in apologies such as "sorry for the wait". */
const MARKER_GROUP =
  `(?!sorry\\s+(?:for|to|about|that|if|but)(?!\\p{L}))` +
  alternation(ofAllLanguages(CORRECTION_WORDS, 'markers')) +
  AFTER

/** "Send it tonight, actually tomorrow" and "the red one I mean, the blue one". */
const SET_OFF_MARKER = new RegExp(
  `${LETTER_OR_NUMBER}(?:` +
    `[ \\t]*[,;:.!?…—–]+\\s*${MARKER_GROUP}(?:[ \\t]*[,:—–])?` +
    `|[ \\t]+${MARKER_GROUP}[ \\t]*[,:—–]` +
    `)\\s*(?=${LETTER_OR_NUMBER})`,
  'iu',
)

/** Whether the speaker corrects what was just said. */
export function hasSelfCorrection(value: unknown): boolean {
  const text = asText(value)
  return [CLEAR_CORRECTIONS, SET_OFF_NEGATION, SET_OFF_MARKER].some((pattern) => pattern.test(text))
}

const RESTART = new RegExp(
  `${BEFORE}(\\p{L}{2,})(?:[ \\t]+[\\p{L}'’]+){0,2}[ \\t]*(?:[,—–…]|\\.\\.\\.)\\s*\\1${AFTER}`,
  'iu',
)

/** Whether the speaker breaks off and starts again with the same word: "We will, we must". */
export const hasRestart = (value: unknown): boolean => RESTART.test(asText(value))

const DOUBLED_WORD = /(?<![\p{L}\p{N}'’])(\p{L}+)[ \t]+\1(?![\p{L}\p{N}'’])/iu

export const hasDoubledWord = (value: unknown): boolean => DOUBLED_WORD.test(asText(value))

/** Whether the recogniser marked a pause. */
export const hasEllipsis = (value: unknown): boolean => /\.{3}|…/u.test(asText(value))

/** A dash at the end or before a capital. Before a lower-case letter it is normal punctuation: "Москва — столица". */
const CUTOFF_DASH = /[\p{L}\p{N}][ \t]*[—–][ \t]*(?:\p{Lu}|$)/u

export const hasCutoffDash = (value: unknown): boolean => CUTOFF_DASH.test(asText(value).trim())

const SENTENCE_GAP = new RegExp(String.raw`(?<=(?!${DOT_OF_WORD})[.!?。！？])\s+|\n+`, 'u')

/** Whether slow speech produced a short fragment with its own full stop: "So. We can do it right away." */
export function hasShortFragmentSentence(value: unknown): boolean {
  const isSpoken = (text: string) => /[\p{L}\p{N}]/u.test(text)
  const sentences = asText(value)
    .split(SENTENCE_GAP)
    .map((sentence) => sentence.trim())
    .filter(isSpoken)
  return (
    sentences.length >= 2 &&
    sentences.some((sentence) => sentence.endsWith('.') && sentence.split(/\s+/).filter(isSpoken).length <= 3)
  )
}

const LONE_THANKS =
  /^(?:(?:ok|okay)[ ,]+)?(?:thank you|thanks|gracias|merci|danke|obrigad[oa]|vamos l[áa])(?:[ ,]+(?:very much|so much|beaucoup|schön))?$/iu

/** Whether a sentence is only a thank-you, which recognisers often hallucinate during silence. */
export const hasStandaloneThanks = (value: unknown): boolean =>
  asText(value)
    .split(/[.!?…。！？\n]+/u)
    .some((sentence) => LONE_THANKS.test(sentence.match(/\p{L}(?:.*\p{L})?/su)?.[0] ?? ''))
