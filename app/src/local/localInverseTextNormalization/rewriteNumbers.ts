import { numberAtoms, splitDecimalEdits } from './commaDecimals'
import { digitRunReader, isZero } from './digitRuns'
import { numbersLeftAsSpoken } from './linkedNumbers'
import type { NumberContext, NumberLanguage, NumberSegment } from './numberLanguage'
import {
  backToBack,
  beforeUnit,
  besideFigure,
  type Outcome,
  type Passage,
  rawUnitFollows,
  readPassage,
  type TextEdit,
  unitFollows,
} from './passage'
import { commaBetween, joined, spaced, spacedOrHyphenated } from './words'
import { formatCardinal, formatInteger, pad2 } from './writtenNumbers'

/** A passage plus the facts about its numbers that are computed before the rules run. */
interface Pass extends Passage {
  /** Numbers that are part of a comma decimal. */
  inDecimal: ReadonlySet<NumberSegment>
  /** Numbers that follow another number and a comma. */
  listed: ReadonlySet<NumberSegment>
}

/** Converts spoken numbers to digits where readers expect digits. Everything else is left unchanged. */
export function rewriteNumbers(text: string, language: NumberLanguage): string {
  const passage = readPassage(text, language)
  const { segments } = passage
  const atoms = numberAtoms(passage)
  const decimals = language.splitDecimal ? splitDecimalEdits(passage, atoms, language.splitDecimal) : []
  const edits = new Map<NumberSegment, TextEdit>(
    decimals.flatMap((decimal) => decimal.atoms.flatMap(({ segment }) => (segment ? [[segment, decimal]] : []))),
  )
  const pass: Pass = {
    ...passage,
    inDecimal: new Set(edits.keys()),
    listed: new Set(
      atoms.flatMap(({ segment, ...atom }, index) =>
        segment && commaBetween(text, atoms[index - 1], atom) ? segment : [],
      ),
    ),
  }
  const readDigitRun = digitRunReader(passage, pass.inDecimal)
  const alone = new Set<NumberSegment>()

  for (let index = 0; index < segments.length; ) {
    const segment = segments[index]
    if (!segment || pass.inDecimal.has(segment)) {
      index++
      continue
    }
    const context = contextOf(pass, segment)
    const together =
      readDigitRun(index) ??
      numbersBackToBack(pass, index, segment) ??
      clockTime(pass, index, segment, context) ??
      spokenDecimal(pass, index, segment, context)
    if (!together) alone.add(segment)
    const { edit, next } = together ?? { edit: numberAlone(pass, segment, context), next: index + 1 }
    if (edit) for (const number of segments.slice(index, next)) edits.set(number, edit)
    index = next
  }
  for (const number of numbersLeftAsSpoken(passage, alone, edits)) edits.delete(number)
  return applyEdits(text, [...new Set([...decimals, ...edits.values()])])
}

function applyEdits(text: string, edits: TextEdit[]): string {
  let result = ''
  let copied = 0
  for (const { start, end, replacement } of edits.sort((a, b) => a.start - b.start)) {
    result += text.slice(copied, start) + replacement
    copied = end
  }
  return result + text.slice(copied)
}

/** An edit that covers `first` to `last`, or undefined when there is no replacement. */
const replaceNumbers = (
  first: NumberSegment,
  last: NumberSegment,
  replacement: string | undefined,
): TextEdit | undefined =>
  replacement === undefined ? undefined : { start: first.firstToken.start, end: last.lastToken.end, replacement }

/** Adjacent numbers become a clock time or a year, or else stay in words. */
function numbersBackToBack(pass: Pass, index: number, first: NumberSegment): Outcome | undefined {
  const { segments, inDecimal } = pass
  let last = first
  let end = index + 1
  for (let next = segments[end]; next && !inDecimal.has(next) && backToBack(pass, last, next); next = segments[end]) {
    last = next
    end++
  }
  if (last === first) return undefined
  return { edit: replaceNumbers(first, last, timeOrYear(pass, segments.slice(index, end))), next: end }
}

function timeOrYear(pass: Pass, run: NumberSegment[]): string | undefined {
  const { text, tokens, language } = pass
  const [first, second, third] = run
  if (!first || !second || run.length > 3) return undefined
  // "nineteen oh five", "восемь ноль пять"
  const zeroMinute = third?.singleDigit === true && isZero(second)
  if (third && !zeroMinute) return undefined
  const tail = third ?? second
  if (tail.ordinal || besideFigure(pass, first, tail)) return undefined
  if (first.ordinal && !language.ordinalHour?.(first.lastToken.norm)) return undefined
  if (!zeroMinute && tail.value < 10) return undefined

  const previous = tokens[first.start - 1]
  const timeTold =
    (previous && language.timePrepositions.has(previous.norm) && spaced(text, previous, first.firstToken)) ||
    (language.twelveHourClock && rawUnitFollows(pass, tail))
  if (timeTold && !unitFollows(pass, tail) && tail.value <= 59 && first.value <= (language.twelveHourClock ? 12 : 23)) {
    return `${first.value}:${pad2(tail.value)}`
  }
  const isPrice = previous && language.priceVerbs?.has(previous.norm)
  const century = language.yearPairs && !isPrice && !first.ordinal && first.value >= 13 && first.value <= 20
  return century && tail.value <= 99 && !beforeUnit(pass, tail) ? String(first.value * 100 + tail.value) : undefined
}

const numberAlone = (pass: Pass, segment: NumberSegment, context: NumberContext) =>
  segment.ordinal ? ordinalEdit(pass, segment, context) : cardinalEdit(pass, segment, context)

function contextOf({ text, tokens }: Passage, { start, end, firstToken, lastToken }: NumberSegment): NumberContext {
  const previous = tokens[start - 1]
  const next = spacedOrHyphenated(text, lastToken, tokens[end]) ? tokens[end] : undefined
  return {
    tokens,
    previous: spaced(text, previous, firstToken) ? previous : undefined,
    next,
    after: joined(text, next, tokens[end + 1]) ? tokens[end + 1] : undefined,
    hyphenated: /^-\p{L}/u.test(text.slice(lastToken.end, lastToken.end + 3)),
    rawWord: lastToken.norm,
  }
}

function ordinalEdit({ text, language }: Pass, segment: NumberSegment, context: NumberContext): TextEdit | undefined {
  const written = language.ordinal(segment, context)
  // In "W latach 90." one full stop serves both the ordinal and the sentence.
  const closesSentence = text[segment.lastToken.end] === '.'
  return replaceNumbers(segment, segment, closesSentence ? written?.replace(/\.$/, '') : written)
}

/** Optional spaces, then the end of a sentence, clause or line. */
const CLOCK_TIME_ENDS = /^[ \t]*(?:[.,!?;:\n]|\r\n|$)/

/** Hour, clock word, minute ("drei Uhr dreißig"). */
function clockTime(pass: Pass, index: number, hour: NumberSegment, { next }: NumberContext): Outcome | undefined {
  const { text, segments, inDecimal, language } = pass
  const minute = segments[index + 1]
  if (!next || !language.clock?.words.has(next.norm) || hour.ordinal || hour.value > 24) return undefined
  if (minute?.start !== hour.end + 1 || inDecimal.has(minute) || minute.ordinal) return undefined
  if (minute.value < 1 || minute.value > 59) return undefined
  if (!/^[ \t]+$/.test(text.slice(next.end, minute.firstToken.start))) return undefined
  if (!CLOCK_TIME_ENDS.test(text.slice(minute.lastToken.end))) return undefined
  return { edit: replaceNumbers(hour, minute, language.clock.format(hour.value, minute.value)), next: index + 2 }
}

/** A number, the decimal word and single digits ("eleven point five"). A version with several points stays in words. */
function spokenDecimal(pass: Pass, index: number, whole: NumberSegment, context: NumberContext): Outcome | undefined {
  const { text, segments, language } = pass
  const decimalWord = context.next
  if (!decimalWord || decimalWord.norm !== language.decimalWord || whole.ordinal || whole.bare) return undefined
  const first = segments[index + 1]
  if (first?.start !== whole.end + 1 || !joined(text, decimalWord, first.firstToken)) return undefined
  const fraction = readFraction(pass, index + 1)
  if (!fraction) return undefined
  const { digits, end, next } = fraction
  const afterPoints = skipFurtherPoints(pass, next)
  if (afterPoints > next) return { next: afterPoints }
  const replacement = `${formatInteger(whole.value, language)}${language.decimalSeparator}${digits}`
  return { edit: { start: startOf(pass, whole, { ...context, next: undefined }), end, replacement }, next }
}

/** The index after the numbers that further decimal words attach to the one before `index`. */
function skipFurtherPoints({ tokens, segments, language }: Pass, index: number): number {
  let next = index
  for (let part = segments[next]; part; part = segments[next]) {
    const isAttached =
      part.start === (segments[next - 1]?.end ?? 0) + 1 && tokens[part.start - 1]?.norm === language.decimalWord
    if (!isAttached) break
    next++
  }
  return next
}

/** Reads the digits after a decimal word. Returns undefined if the adjacent numbers are not all single digits. */
function readFraction(pass: Pass, index: number): { digits: string; end: number; next: number } | undefined {
  const { segments, inDecimal } = pass
  let digits = ''
  let end = 0
  let at = index
  for (let part = segments[at]; part && !inDecimal.has(part); part = segments[at]) {
    // In "a one point five second clip" the fraction ends at "five".
    if (part.ordinal || (at > index && !backToBack(pass, segments[at - 1], part))) break
    at++
    if (part.singleDigit) {
      digits += part.value
      end = part.lastToken.end
      continue
    }
    // A scale word after the digits stays a word: "5.2 million", "1.0 million".
    if (part.lastKind !== 'scale' || backToBack(pass, part, segments[at])) return undefined
    const digit = part.value / part.lastScale
    if (part.words === 2 && digit < 10) {
      digits += digit
      end = part.firstToken.end
    } else if (!part.bare) {
      return undefined
    }
    break
  }
  return digits ? { digits, end, next: at } : undefined
}

function cardinalEdit(pass: Pass, segment: NumberSegment, context: NumberContext): TextEdit | undefined {
  const { language, listed } = pass
  const { value, words, lastToken, lastScale, lastKind } = segment
  if (segment.bare || besideFigure(pass, segment, segment) || language.staysSpoken?.(segment, context)) return undefined

  const unit = beforeUnit(pass, segment)
  const dayOfMonth = value >= 1 && value <= 31 && language.dayBeforeMonth?.(context) === true
  const oneMillion = words === 2 && lastKind === 'scale' && lastScale >= 1_000_000 && value === lastScale
  if (oneMillion || (context.hyphenated && !unit)) return undefined
  if (words === 1 && !dayOfMonth) {
    if (value < 2 || (value < 10 && (!unit || listed.has(segment)))) return undefined
    if (segment.ambiguous && !unit) return undefined
  }
  return {
    start: startOf(pass, segment, context),
    end: lastToken.end,
    replacement: formatCardinal(segment, language),
  }
}

/** The offset where the replaced words begin, including an article that belongs to the number. */
const startOf = ({ language }: Pass, segment: NumberSegment, context: NumberContext): number =>
  (language.takesArticle?.(segment, context) ? context.previous : undefined)?.start ?? segment.firstToken.start
