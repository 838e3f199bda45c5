import type { NumberSegment } from './numberLanguage'
import { backToBack, beforeUnit, type Outcome, type Passage, wordFollows } from './passage'
import { inOneRow, isDigit, skipBlanksBack } from './words'

// Numbers read out one or two digits at a time: telephone numbers, codes. A run is a row of such
// numbers with nothing between them but blanks, hyphens or one comma.

/** What is known of a run from one of its numbers to its end. */
interface RunFrom {
  last: number
  singles: number
  /** A comma behind every number. */
  commasOnly: boolean
  /** Each word is something else too ("oh oh oh oh"). */
  ambiguous: boolean
}

export const isZero = (segment: NumberSegment): boolean =>
  segment.singleDigit && !segment.ordinal && segment.value === 0

/** Prepares the reading of digit runs: the answer tells for the index of a number whether a run begins at it. */
export function digitRunReader(
  passage: Passage,
  inDecimal: ReadonlySet<NumberSegment>,
): (index: number) => Outcome | undefined {
  const { text, segments } = passage
  const isPart = (segment: NumberSegment) =>
    !segment.ordinal && !segment.bare && segment.value <= 99 && !inDecimal.has(segment)

  // Measured once from the end, since every number of a long list is asked about.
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
    const separator = parts > 1 ? separatorBehindFigure(passage, first, last) : undefined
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

/** Tells a telephone number or code from counting aloud. */
function isPhoneLike({ singles, commasOnly }: RunFrom, parts: number, startsWithZero: boolean): boolean {
  if (commasOnly) return startsWithZero && parts >= 4
  return startsWithZero ? singles >= 3 || parts >= 4 : singles >= 3 && parts >= 5
}

/** The digits of each group, the groups being apart by commas. */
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
 * Where the blanks and comma behind a written number begin that the run carries on ("017, sechs, zwei").
 * Clock times, decimals and grouped numbers are whole, and what is counted behind a year is no part of it.
 */
function separatorBehindFigure(passage: Passage, first: NumberSegment, last: NumberSegment): number | undefined {
  const { text } = passage
  let end = skipBlanksBack(text, first.firstToken.start)
  if (text[end - 1] === ',') end = skipBlanksBack(text, end - 1)
  let start = end
  while (isDigit(text[start - 1])) start--
  const figure = text.slice(start, end)
  if (!/^0|^\d{3}/.test(figure) || /[.:,]/.test(text[start - 1] ?? '')) return undefined
  const counted = beforeUnit(passage, last) || (YEAR.test(figure) && wordFollows(passage, last))
  return counted ? undefined : end
}
