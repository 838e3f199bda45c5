/** Reads the backend's daily rows, which may also come from a damaged cache. */
import { utcDay } from '../../utils/calendarDays'

/** The row's UTC day, if it can be read. */
export function dayOf(row: { usage_day: string }): string | undefined {
  const time = Date.parse(row?.usage_day)
  return Number.isNaN(time) ? undefined : utcDay(time)
}

/** Anything that is not a number counts as 0. */
export const sumOf = <Row>(rows: Row[], column: keyof Row): number =>
  rows.reduce((sum, row) => sum + (Number(row[column]) || 0), 0)
