import type { NumberSegment } from './numberLanguage'
import { type Passage, unitFollows } from './passage'
import { commaBetween, inOneRow, joined } from './words'

// A number phrase may be only a part of the number that was said, the rest of which no rule writes. Half a
// number in figures misleads ("tweeduizend en 16"), so such a phrase stays as spoken too.

const has = (set: ReadonlySet<string> | undefined, word: string | undefined): boolean =>
  word !== undefined && set?.has(word) === true

/** @param writtenTo the end of the last number that was written in figures */
export function isPartOfNumber(passage: Passage, index: number, writtenTo: number): boolean {
  const { segments } = passage
  const segment = segments[index]
  if (!segment) return false
  const before = wordsBefore(passage, segment)
  return (
    isOneNumber(passage, segments[index - 1], segment) ||
    isOneNumber(passage, segment, segments[index + 1]) ||
    beginsWithUnreadWord(passage, segment, before) ||
    endsWithUnreadDecimal(passage, segment) ||
    sharesWordsWithDigit(passage, segment, before, segments[index - 1], writtenTo)
  )
}

/** The words before a number that were said in one breath with it, the nearest first. */
function wordsBefore({ text, tokens }: Passage, { start }: NumberSegment): string[] {
  const found: string[] = []
  for (let at = start; found.length < 3 && joined(text, tokens[at - 1], tokens[at]); at--) {
    found.push(tokens[at - 1]?.norm ?? '')
  }
  return found
}

/** One or two words between two numbers, when all was said in one breath. */
function wordsBetween({ text, tokens }: Passage, a: NumberSegment, b: NumberSegment): string | undefined {
  if (b.start === a.end || b.start > a.end + 2) return undefined
  const link = tokens.slice(a.end, b.start)
  const row = [a.lastToken, ...link, b.firstToken]
  return row.every((word, place) => place === 0 || joined(text, row[place - 1], word))
    ? link.map(({ norm }) => norm).join(' ')
    : undefined
}

/** "tweeduizend en zestien", "drei Komma fünfzehn", "five thousand, three hundred", "тридцать шесть и шесть" */
function isOneNumber(passage: Passage, a: NumberSegment | undefined, b: NumberSegment | undefined): boolean {
  if (!a || !b || a.ordinal) return false
  const { text, language } = passage
  if (commaBetween(text, a.lastToken, b.firstToken)) {
    return a.lastKind === 'scale' && b.value >= 100 && b.value < a.lastScale
  }
  const link = wordsBetween(passage, a, b)
  if (!link) return false
  if (link === language.decimalWord || has(language.unwrittenDecimalWords, link)) return true
  if (has(language.minutesToHour, link)) return a.value >= 10 && b.singleDigit && !unitFollows(passage, b)
  if (has(language.hourToMinutes, link) && a.singleDigit && b.value >= 10) return true
  if (!has(language.and, link)) return false
  const fillsZeros = a.value >= 100 && a.value % Math.max(100, 10 ** String(b.value).length) === 0
  return fillsZeros || (language.tenthsAfterAnd === true && a.value >= 10 && b.singleDigit)
}

/** "eine Million zweihunderttausend", "ein Komma fünf", "um ein Uhr dreißig": the reader leaves out how it begins. */
function beginsWithUnreadWord(passage: Passage, segment: NumberSegment, before: string[]): boolean {
  const { compound, and, decimalWord, articles, articleDigits, unreadHours, timePrepositions } = passage.language
  const [word, second, third] = before
  const scales = compound?.scales
  if (word === undefined) return false
  if (scales?.has(word) || (and.has(word) && second !== undefined && scales?.has(second))) return true
  if (word === decimalWord) return segment.singleDigit || has(articles, second)
  if (second === decimalWord) return has(articleDigits, word)
  const hour =
    (has(unreadHours, word) && has(timePrepositions, second)) ||
    (has(unreadHours, `${second} ${word}`) && has(timePrepositions, third))
  return hour && segment.value < 60 && !unitFollows(passage, segment)
}

/** "twaalf komma één" */
function endsWithUnreadDecimal({ text, tokens, language }: Passage, { end, lastToken }: NumberSegment): boolean {
  const [word, digit] = [tokens[end], tokens[end + 1]]
  return (
    word?.norm === language.decimalWord &&
    has(language.articleDigits, digit?.norm) &&
    joined(text, lastToken, word) &&
    joined(text, word, digit)
  )
}

/** "nul zes één twee": whether a digit that the reader takes for the article stands beside digits read out. */
export function besideUnreadDigit(passage: Passage, first: NumberSegment, last: NumberSegment): boolean {
  const { text, tokens, language } = passage
  const before = tokens[first.start - 1]
  if (has(language.articleDigits, before?.norm) && inOneRow(text, before, first.firstToken)) return true
  const after = tokens[last.end]
  if (!has(language.articleDigits, after?.norm) || !inOneRow(text, last.lastToken, after)) return false
  // Before a noun it is the article.
  const next = tokens[last.end + 1]
  if (!next || !inOneRow(text, after, next)) return true
  return language.units(next.norm) || language.compound?.word(next.norm) !== undefined
}

/** "two or three days", "two to three hundred": the digit stays a word, and so does what was said with it. */
function sharesWordsWithDigit(
  { tokens, language }: Passage,
  { start, value }: NumberSegment,
  [link, word]: string[],
  previous: NumberSegment | undefined,
  writtenTo: number,
): boolean {
  if (word === undefined || !(has(language.and, link) || has(language.ranges, link))) return false
  if ((tokens[start - 2]?.end ?? 0) <= writtenTo) return false
  const isDigit = previous?.end === start - 1 && previous.singleDigit && !previous.ordinal
  const digit = isDigit ? previous.value : has(language.articles, word) ? 1 : undefined
  return digit !== undefined && (value < 10 || (digit > 0 && digit < multiplesIn(value)))
}

const MULTIPLIERS = [1e11, 1e9, 1e8, 1e6, 1e5, 1e3, 1e2]

/** How many hundreds, thousands or more a round number counts: 3 for 300 and for 300,000. */
function multiplesIn(value: number): number {
  const multiplier = MULTIPLIERS.find((each) => value % each === 0)
  return multiplier ? value / multiplier : 0
}
