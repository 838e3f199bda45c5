/*
 * Checks the wording of ages against a fixed clock, with rows for a future time and for the start
 * of each range.
 */
import { expect, it } from 'vitest'
import { formatRecentActivityTime } from './formatRecentActivityTime'

/**
 * Noon on March 20, local time, so a clock change of an hour cannot move the date expected for
 * seven days earlier.
 */
const NOW = new Date(2026, 2, 20, 12).getTime()

it.each([
  [-5000, 'now'],
  [59_999, 'now'],
  [60_000, '1 min. ago'],
  [3_600_000, '1 hr. ago'],
  [86_400_000, 'yesterday'],
  [7 * 86_400_000, 'Mar 13'],
])('reads an age of %i ms as "%s"', (age, text) => {
  expect(formatRecentActivityTime(NOW - age, 'en', NOW)).toBe(text)
})
