import type { NumberSegment, SplitDecimalRule } from './numberLanguage'
import type { Passage, TextEdit } from './passage'
import { commaBetween, spaced, type WordToken } from './words'

/** A number in the text, in words or digits. */
export interface NumberAtom {
  start: number
  end: number
  value: number
  /** Can be the integer part of a comma decimal. */
  plain: boolean
  /** One digit. */
  single: boolean
  segment?: NumberSegment
  /** The nearest words before and after it, whatever separates them from it. */
  previous?: WordToken
  next?: WordToken
}

/** Integers written in digits. Excludes decimals, times, grouped numbers and codes with letters. */
const FIGURE = /(?<![\p{L}\p{N}]|[0-9][.,:])[0-9]+(?![\p{L}\p{N}]|[.,:][0-9])/gu

/** Returns every number of a text with commas, in order. Without commas they say nothing about each other. */
export function numberAtoms({ text, tokens, segments }: Passage): NumberAtom[] {
  if (!text.includes(',')) return []
  const spoken = segments.map((segment) => ({
    start: segment.firstToken.start,
    end: segment.lastToken.end,
    value: segment.value,
    plain: !segment.ordinal && !segment.bare,
    single: segment.singleDigit && !segment.ordinal,
    segment,
    previous: tokens[segment.start - 1],
    next: tokens[segment.end],
  }))
  let word = 0
  const written = Array.from(text.matchAll(FIGURE), ({ 0: digits, index }) => {
    while ((tokens[word]?.start ?? Number.POSITIVE_INFINITY) < index) word++
    return {
      start: index,
      end: index + digits.length,
      value: Number(digits),
      plain: digits.length <= 3,
      single: digits.length === 1,
      previous: tokens[word - 1],
      next: tokens[word],
    }
  })
  return [...spoken, ...written].sort((a, b) => a.start - b.start)
}

export interface CommaDecimal extends TextEdit {
  atoms: [NumberAtom, NumberAtom]
}

/**
 * Joins a number, a comma and one digit before a unit of measure into a decimal, unless they could be a list, an
 * estimate or a label.
 */
export function splitDecimalEdits(
  { text, language }: Passage,
  atoms: NumberAtom[],
  { units, labels }: SplitDecimalRule,
): CommaDecimal[] {
  return atoms.flatMap((fraction, index) => {
    const whole = atoms[index - 1]
    if (!fraction.single || !whole?.plain || whole.value > 999 || !commaBetween(text, whole, fraction)) return []
    if (!fraction.next || !units.has(fraction.next.norm) || !spaced(text, fraction, fraction.next)) return []
    const list = commaBetween(text, atoms[index - 2], whole)
    const estimate = fraction.value === whole.value + 1
    const label = whole.previous && labels.has(whole.previous.norm) && spaced(text, whole.previous, whole)
    if (list || estimate || label) return []
    const replacement = `${whole.value}${language.decimalSeparator}${fraction.value}`
    return [{ start: whole.start, end: fraction.end, replacement, atoms: [whole, fraction] }]
  })
}
