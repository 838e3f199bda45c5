/** A word of the text. Figures and punctuation are no words; offsets count UTF-16 units. */
export interface WordToken {
  text: string
  norm: string
  start: number
  end: number
}

const WORD = /[\p{L}\p{M}](?:[\p{L}\p{M}]|['’](?=\p{L}))*/gu
/** Blanks or one hyphen between two words let them belong to one number. */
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
/** A comma directly behind the first, then blanks up to the second. */
export const commaBetween = gapMatches(COMMA_GAP)

/** At most one comma between two numbers that are read out one after the other. */
export const inOneRow = gapMatches(/^(?:[ \t\u00a0]*(?:,[ \t\u00a0]*)?|[ \t]*-[ \t]*)$/)

const isBlank = (character: string | undefined) => character === ' ' || character === '\t' || character === '\u00a0'
export const isDigit = (character: string | undefined) =>
  character !== undefined && character >= '0' && character <= '9'

/** The offset behind the last character before `offset` that is no blank. */
export function skipBlanksBack(text: string, offset: number): number {
  let at = offset
  while (isBlank(text[at - 1])) at--
  return at
}

function skipBlanks(text: string, offset: number): number {
  let at = offset
  while (isBlank(text[at])) at++
  return at
}

/** Whether a written figure stands right before or behind the stretch. */
export const nearFigure = (text: string, start: number, end: number): boolean =>
  isDigit(text[skipBlanksBack(text, start) - 1]) || isDigit(text[skipBlanks(text, end)])
