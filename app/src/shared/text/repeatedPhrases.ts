import { isSpokenNumber } from './numberWords'

const AND = 'and|und|et|y|e|og|och|și|és|ve|и|і'
/** Idioms that repeat on purpose: "better and better and so on", "from time to time to the sea", "a poco a poco". */
const SAID_TWICE = new RegExp(
  String.raw`^(?:\S+ (?:${AND})|as \S+|time to|per second|and more|und mehr|und nach|y más|e più|a poco|a due|in fondo)$`,
  'u',
)
const AND_WORD = new RegExp(`^(?:${AND})$`, 'u')

const LONGEST_PHRASE = 8
const WORD_REPEATS = 4

interface Word {
  written: string
  /** The form used for comparison: lower case, without surrounding punctuation. */
  form: string
  hasDigit: boolean
  endsClause: boolean
  endsSentence: boolean
}

function readWord(written: string): Word {
  const marks = /(?<![^\p{L}\p{N}])[^\p{L}\p{N}]*$/u.exec(written)?.[0] ?? ''
  return {
    written,
    form: normalizeRepeatToken(written),
    hasDigit: /\p{N}/u.test(written),
    endsClause: /[,.!?…:;—–-]/.test(marks),
    endsSentence: /[.!?…:;]/.test(marks),
  }
}

function normalizeRepeatToken(token: string): string {
  const lower = token.toLowerCase()
  return /[\p{L}\p{N}](?:.*[\p{L}\p{N}])?/su.exec(lower)?.[0] ?? lower
}

/**
 * Counts consecutive copies of the phrase. After a sentence end only a whole sentence counts as a copy, so "We need the
 * report. The report is late." has no repetition.
 */
function countCopies(words: Word[], start: number, length: number): number {
  const phrase = words.slice(start, start + length)
  if (phrase.some((word) => word.hasDigit)) return 1
  let copies = 1
  for (let next = start + length; next + length <= words.length; next += length) {
    const copy = words.slice(next, next + length)
    if (copy.some((word, index) => word.form !== phrase[index]?.form)) break
    if (words[next - 1]?.endsSentence && !copy.at(-1)?.endsSentence && next + length < words.length) break
    copies++
  }
  return copies > 1 && isReadOut(phrase) ? 1 : copies
}

/** Telephone numbers and spelled names repeat their parts: "five five five", "B A N A N A". */
function isReadOut(phrase: Word[]): boolean {
  const forms = phrase.map((word) => word.form)
  return isSpokenNumber(forms) || (forms.length > 1 && forms.every((form) => /^\p{L}$/u.test(form)))
}

/**
 * Whether two copies are intentional, as in "If it works, it works" or "What is done is done". They are a slip if the
 * first copy starts its clause ("I think, I think we") or the speaker restarts mid-clause and continues ("to the to the
 * station").
 */
function isIntentional(words: Word[], start: number, length: number): boolean {
  const end = start + 2 * length
  const phrase = words.slice(start, start + length)
  if (SAID_TWICE.test(phrase.map((word) => word.form).join(' '))) return true
  const parted = phrase.at(-1)?.endsClause
  const crossesMark = words.slice(start, end - 1).some((word, index) => word.endsClause && index !== length - 1)
  if (start === 0 || words[start - 1]?.endsClause) return crossesMark && !parted
  const next = words[end - 1]?.endsClause ? undefined : words[end]
  return parted || crossesMark || !next || AND_WORD.test(next.form)
}

/**
 * Finds the repetition that starts at a word. Returns the phrase's length in words and the index after its last copy.
 */
function findLoop(words: Word[], start: number): { length: number; end: number } {
  const repeats = countCopies(words, start, 1)
  if (repeats >= WORD_REPEATS) return { length: 1, end: start + repeats }
  for (let length = Math.min(LONGEST_PHRASE, Math.floor((words.length - start) / 2)); length >= 2; length--) {
    const copies = countCopies(words, start, length)
    if (copies > 2 || (copies === 2 && !isIntentional(words, start, length)))
      return { length, end: start + copies * length }
  }
  return { length: 1, end: start + 1 }
}

/** Collapses a word said four or more times in a row, or a phrase said twice or more, to one copy. Takes one line. */
export function collapseRepeatedPhrasesInLine(line: string): string {
  const words = line.trim().split(/\s+/).map(readWord)
  if (words.length < 2) return line
  const kept: Word[] = []
  for (let start = 0; start < words.length; ) {
    const { length, end } = findLoop(words, start)
    kept.push(...words.slice(start, start + length))
    start = end
  }
  return kept.map((word) => word.written).join(' ')
}
