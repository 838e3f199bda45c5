/** Turns the backend's daily rows into what the cards and charts show. All days are UTC days. */
import type { DailyUsageRow } from '../../../services/account/supabaseUsageStats'
import { dayOf, sumOf } from '../../../services/usage/usageRows'
import { DAY_MS, utcDay } from '../../../utils/calendarDays'

export type SeriesKey = 'dictation' | 'files' | 'ask'
export type UsagePoint = { date: string } & Record<SeriesKey, number>

/** One point for each of the last days, today last. */
export function dailySeries(rows: DailyUsageRow[], days: number, now = Date.now()): UsagePoint[] {
  const byDay = new Map(rows.map((row) => [dayOf(row), row]))
  return Array.from({ length: days }, (_, index) => {
    const date = utcDay(now - (days - 1 - index) * DAY_MS)
    const row = byDay.get(date)
    const { minutes, fileMinutes, askRequests } = totalsOf(row ? [row] : [])
    const files = Math.min(minutes, fileMinutes)
    return { date, dictation: Math.round(minutes - files), files: Math.round(files), ask: Math.round(askRequests) }
  })
}

/** Of the current calendar month. */
export function monthTotals(rows: DailyUsageRow[], now = Date.now()) {
  const firstDay = `${utcDay(now).slice(0, 8)}01`
  const totals = totalsOf(rows.filter((row) => (dayOf(row) ?? '') >= firstDay))
  return { ...totals, dictationMinutes: Math.max(totals.minutes - totals.fileMinutes, 0) }
}

const totalsOf = (rows: DailyUsageRow[]) => ({
  minutes: sumOf(rows, 'minutes_today'),
  fileMinutes: sumOf(rows, 'file_minutes_today'),
  files: sumOf(rows, 'files_today'),
  askRequests: sumOf(rows, 'prompt_actions_today'),
})
