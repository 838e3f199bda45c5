import type { NumberSegment } from './numberLanguage'
import { backToBack, beforeUnit, type Outcome, type Passage, wordFollows } from './passage'
import { inOneRow, isDigit, skipSpacesBack } from './words'

// Numbers read out one or two digits at a time, such as telephone numbers and codes. A run is a sequence of such
// numbers separated only by spaces, hyphens or one comma.

/** Describes a run from one of its numbers to its end. */
interface RunFrom {
  last: number
  singles: number
  /** All of its numbers are separated by commas. */
  commasOnly: boolean
  /** Every word also has a non-numeric meaning ("oh oh oh oh"). */
  ambiguous: boolean
}

export const isZero = (segment: NumberSegment): boolean =>
  segment.singleDigit && !segment.ordinal && segment.value === 0

/** Returns a function that takes the index of a number and reads the digit run starting there, if any. */
export function digitRunReader(
  passage: Passage,
  inDecimal: ReadonlySet<NumberSegment>,
): (index: number) => Outcome | undefined {
  const { text, segments } = passage
  const isPart = (segment: NumberSegment) =>
    !segment.ordinal && !segment.bare && segment.value <= 99 && !inDecimal.has(segment)

  // Computed once, backwards. Scanning forward from every number would be quadratic on a long list.
  const runs: (RunFrom | undefined)[] = new Array(segments.length)
  for (const [index, segment] of [...segments.entries()].reverse()) {
    if (!isPart(segment)) continue
    const single = segment.singleDigit ? 1 : 0
    const next = segments[index + 1]
    const rest = runs[index + 1]
    const sameGroup = backToBack(passage, segment, next)
    const goesOn = rest && next?.start === segment.end && inOneRow(text, segment.lastToken, next.firstToken)
    runs[index] = goesOn
      ? {
          last: rest.last,
          singles: rest.singles + single,
          commasOnly: rest.commasOnly && !sameGroup,
          ambiguous: rest.ambiguous && segment.ambiguous,
        }
      : { last: index, singles: single, commasOnly: true, ambiguous: segment.ambiguous }
  }

  return (index) => {
    const run = runs[index]
    const first = segments[index]
    const last = run && segments[run.last]
    if (!run || !first || !last || run.ambiguous) return undefined
    const parts = run.last - index + 1
    const separator = parts > 1 ? separatorAfterFigure(passage, first, last) : undefined
    if (separator === undefined && !isPhoneLike(run, parts, isZero(first))) return undefined

    const groups = digitGroups(passage, segments.slice(index, run.last + 1))
    const digits = groups.join(run.commasOnly ? '' : ' ')
    const continued = separator !== undefined && !run.commasOnly
    return {
      edit: {
        start: separator ?? first.firstToken.start,
        end: last.lastToken.end,
        replacement: continued ? ` ${digits}` : digits,
      },
      next: run.last + 1,
    }
  }
}

/** Distinguishes a telephone number or code from counting aloud. */
function isPhoneLike({ singles, commasOnly }: RunFrom, parts: number, startsWithZero: boolean): boolean {
  if (commasOnly) return startsWithZero && parts >= 4
  return startsWithZero ? singles >= 3 || parts >= 4 : singles >= 3 && parts >= 5
}

/** Returns the digits of each comma-separated group. */
function digitGroups(passage: Passage, run: NumberSegment[]): string[] {
  const groups: NumberSegment[][] = []
  for (const [place, segment] of run.entries()) {
    const group = groups.at(-1)
    if (group && backToBack(passage, run[place - 1], segment)) group.push(segment)
    else groups.push([segment])
  }
  return groups.map((group) => digitRun(group.map(({ value }) => value)))
}

function digitRun(values: number[]): string {
  const [first, second = 0, ...pairs] = values
  const readInPairs = first === 0 && second < 10 && pairs.length > 0 && pairs.every((value) => value >= 10)
  return readInPairs ? [`0${second}`, ...pairs].join(' ') : values.join('')
}

const YEAR = /^(?:19|20)\d\d$/

/**
 * If the run continues a number written in digits ("017, sechs, zwei"), returns the offset just after those digits.
 * Clock times, decimals and grouped numbers are never continued, nor is a year followed by a count.
 */
function separatorAfterFigure(passage: Passage, first: NumberSegment, last: NumberSegment): number | undefined {
  const { text } = passage
  let end = skipSpacesBack(text, first.firstToken.start)
  if (text[end - 1] === ',') end = skipSpacesBack(text, end - 1)
  let start = end
  while (isDigit(text[start - 1])) start--
  const figure = text.slice(start, end)
  if (!/^0|^\d{3}/.test(figure) || /[.:,]/.test(text[start - 1] ?? '')) return undefined
  const counted = beforeUnit(passage, last) || (YEAR.test(figure) && wordFollows(passage, last))
  return counted ? undefined : end
}
