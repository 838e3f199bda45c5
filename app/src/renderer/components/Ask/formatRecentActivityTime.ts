/*
 * Turns a timestamp into a short label by testing the largest unit first, so each later branch can
 * rely on a smaller age.
 */
import { DAY_MS } from '../../../utils/calendarDays'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS

/** Relative for a week, and a date after that. */
export function formatRecentActivityTime(timestamp: number, language: string, now = Date.now()): string {
  // A timestamp ahead of the clock counts as age 0 and reads as "now".
  const age = Math.max(0, now - timestamp)
  if (age >= 7 * DAY_MS) return new Date(timestamp).toLocaleDateString(language, { day: 'numeric', month: 'short' })
  // `numeric: 'auto'` gives words such as "yesterday" where the language has them, instead of a
  // count.
  const relative = new Intl.RelativeTimeFormat(language, { style: 'short', numeric: 'auto' })
  if (age >= DAY_MS) return relative.format(-Math.floor(age / DAY_MS), 'day')
  // Rounds down, and the minus sign means the past: 90 minutes give -1 hour.
  if (age >= HOUR_MS) return relative.format(-Math.floor(age / HOUR_MS), 'hour')
  if (age >= MINUTE_MS) return relative.format(-Math.floor(age / MINUTE_MS), 'minute')
  return relative.format(0, 'second')
}
