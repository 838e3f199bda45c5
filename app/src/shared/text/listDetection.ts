import { anyOf, BEFORE, countWords, normalizeText, ofAllLanguages } from './phrases'
import { LIST_WORDS } from './signalWords/lists'
import { alternatives, entries } from './wordList'

const ORDINALS = Object.values(LIST_WORDS).map(({ ordinals = [] }) => ordinals.map(anyOf))
const LIST_PHRASES = anyOf(ofAllLanguages(LIST_WORDS, 'names'))
const LIST_HEADING = new RegExp(`${BEFORE}${alternatives(ofAllLanguages(LIST_WORDS, 'headings'))}[ \\t]*:`, 'iu')
const ACTIONS = new RegExp(anyOf(ofAllLanguages(LIST_WORDS, 'actions')), 'giu')
const SEQUENCE = new RegExp(anyOf(ofAllLanguages(LIST_WORDS, 'sequence')), 'giu')

const PARENTHETICAL_CHUNKS = new Set(entries(ofAllLanguages(LIST_WORDS, 'asides')))
const CLAUSE_OPENERS = new Set(entries(ofAllLanguages(LIST_WORDS, 'clauseOpeners')))

/** Whether a dictated text is a list or announces one. */
export function likelyListDetected(value: unknown): boolean {
  const text = normalizeText(value).toLowerCase()
  return hasListCue(text) || hasCommaSeparatedListShape(text) || hasOrderedActions(text)
}

/** A phrase that names a list, a heading with its colon, or two different ordinals of one language. */
const hasListCue = (text: string) =>
  LIST_PHRASES.test(text) ||
  LIST_HEADING.test(text) ||
  ORDINALS.some((ordinals) => ordinals.filter((ordinal) => ordinal.test(text)).length >= 2)

const hasOrderedActions = (text: string) => countMatches(text, ACTIONS) >= 3 && countMatches(text, SEQUENCE) >= 2

const countMatches = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0

/** Whether the text consists of short comma-separated items, as opposed to clauses and asides. */
function hasCommaSeparatedListShape(text: string): boolean {
  const chunks = text
    .split(/[,;，、]+/u)
    // The look-behind prevents quadratic backtracking on a long run of punctuation.
    .map((chunk) =>
      chunk
        .trim()
        .replace(/(?<![.!?。！？])[.!?。！？]+$/u, '')
        .trim(),
    )
    .filter((chunk) => chunk && !PARENTHETICAL_CHUNKS.has(chunk))
  const items = chunks.filter((chunk) => countWords(chunk) <= 3 && !CLAUSE_OPENERS.has(chunkFirstWord(chunk)))
  return chunks.length >= 3 && chunks.every((chunk) => countWords(chunk) < 8) && items.length / chunks.length >= 0.75
}

const chunkFirstWord = (chunk: string) => chunk.match(/[\p{L}\p{N}'’-]+/u)?.[0] ?? ''
