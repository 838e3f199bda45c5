/*
 * Checks how daily rows become chart points and month totals, with the time passed in so that the
 * results do not depend on today.
 */
import { expect, it } from 'vitest'
import type { DailyUsageRow } from '../../../services/account/supabaseUsageStats'
import { dailySeries, monthTotals } from './cloudUsageSeries'

/**
 * Ten minutes into the month in UTC, so days counted in a local time behind UTC would still fall
 * in February.
 */
const FIRST_OF_MARCH = Date.parse('2026-03-01T00:10:00Z')

/**
 * Includes a count that is no number, an unreadable day and a missing row; the first counts as 0,
 * the others are left out.
 */
const rows = [
  { usage_day: '2026-02-28', minutes_today: 7.6, prompt_actions_today: 2 },
  { usage_day: '2026-03-01', minutes_today: 10, file_minutes_today: 12, files_today: 1, prompt_actions_today: 'many' },
  { usage_day: 'never', minutes_today: 99 },
  null,
] as unknown as DailyUsageRow[]

it('gives every day a point, with no more file minutes than minutes', () => {
  expect(dailySeries(rows, 3, FIRST_OF_MARCH)).toEqual([
    { date: '2026-02-27', dictation: 0, files: 0, ask: 0 },
    { date: '2026-02-28', dictation: 8, files: 0, ask: 2 },
    { date: '2026-03-01', dictation: 0, files: 10, ask: 0 },
  ])
})

it('adds up only the current month', () => {
  // The month keeps all 12 file minutes, although they exceed the 10 in total, and dictation stops
  // at 0.
  const totals = { minutes: 10, fileMinutes: 12, dictationMinutes: 0, files: 1, askRequests: 0 }
  expect(monthTotals(rows, FIRST_OF_MARCH)).toEqual(totals)
})
