/** A word in the text. Digits and punctuation are not words. Offsets are in UTF-16 code units. */
export interface WordToken {
  text: string
  norm: string
  start: number
  end: number
}

const WORD = /[\p{L}\p{M}](?:[\p{L}\p{M}]|['’](?=\p{L}))*/gu
/** Two words can belong to one number if only spaces or one hyphen separate them. */
const JOINED = /^(?:[ \t\u00a0]+|[ \t]*-[ \t]*)$/
const SPACED = /^[ \t\u00a0]+$/
const SPACED_OR_HYPHENATED = /^[ \t\u00a0-]+$/
const COMMA_GAP = /^,[ \t\u00a0]+$/

/** The form in which words are compared: lower case, "ё" as "е", every apostrophe as "'". */
export const norm = (word: string): string => word.toLowerCase().replaceAll('ё', 'е').replace(/[’ʼ`]/g, "'")

export const tokenize = (text: string): WordToken[] =>
  Array.from(text.matchAll(WORD), ({ 0: word, index }) => ({
    text: word,
    norm: norm(word),
    start: index,
    end: index + word.length,
  }))

type Span = Pick<WordToken, 'start' | 'end'>

const gapMatches = (gap: RegExp) => (text: string, a: Span | undefined, b: Span | undefined) =>
  a !== undefined && b !== undefined && gap.test(text.slice(a.end, b.start))

export const joined = gapMatches(JOINED)
export const spaced = gapMatches(SPACED)
export const spacedOrHyphenated = gapMatches(SPACED_OR_HYPHENATED)
/** Whether the gap is a comma directly after the first span, followed only by spaces. */
export const commaBetween = gapMatches(COMMA_GAP)

/** Whether two numbers are read out in sequence: separated only by spaces, a hyphen or one comma. */
export const inOneRow = gapMatches(/^(?:[ \t\u00a0]*(?:,[ \t\u00a0]*)?|[ \t]*-[ \t]*)$/)

const isSpace = (character: string | undefined) => character === ' ' || character === '\t' || character === '\u00a0'
export const isDigit = (character: string | undefined) =>
  character !== undefined && character >= '0' && character <= '9'

/** Returns the offset just after the last non-space character before `offset`. */
export function skipSpacesBack(text: string, offset: number): number {
  let at = offset
  while (isSpace(text[at - 1])) at--
  return at
}

function skipSpaces(text: string, offset: number): number {
  let at = offset
  while (isSpace(text[at])) at++
  return at
}

/** Whether a digit comes directly before or after the range, ignoring spaces. */
export const nearFigure = (text: string, start: number, end: number): boolean =>
  isDigit(text[skipSpacesBack(text, start) - 1]) || isDigit(text[skipSpaces(text, end)])
