import { AFTER, alternation, anyOf, countWords, normalizeText, ofAllLanguages } from './phrases'
import { EMAIL_WORDS } from './signalWords/emails'

const GREETING = anyOf(ofAllLanguages(EMAIL_WORDS, 'greetings'))
const OPENING_GREETING = new RegExp(`^${alternation(ofAllLanguages(EMAIL_WORDS, 'openings'))}${AFTER}`, 'iu')
const SIGN_OFF = anyOf(ofAllLanguages(EMAIL_WORDS, 'signOffs'))
const CLOSING_REQUEST = anyOf(ofAllLanguages(EMAIL_WORDS, 'requests'))

/** A text with a greeting and at least this many words counts as a letter even without a sign-off. */
const LETTER_WORDS = 16

/** Whether a dictated text reads like an e-mail or a letter. */
export function likelyEmailDetected(value: unknown): boolean {
  const text = normalizeText(value).toLowerCase()
  const greets = GREETING.test(text) || OPENING_GREETING.test(text)
  return greets && (SIGN_OFF.test(text) || CLOSING_REQUEST.test(text) || countWords(text) >= LETTER_WORDS)
}
