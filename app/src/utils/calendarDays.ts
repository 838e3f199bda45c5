/** Calendar days, written "YYYY-MM-DD". */

export const DAY_MS = 24 * 60 * 60_000

export const utcDay = (time: Date | number = Date.now()): string => new Date(time).toISOString().slice(0, 10)

export const localDay = (date: Date): string => utcDay(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()))

/** Counts calendar days rather than 24-hour periods, so daylight saving changes do not shift the result. */
export function localMidnight(daysAgo = 0, now = new Date()): Date {
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo)
}

/** Formats a day so that it shows the same date in every time zone. */
export const formatDay = (day: string, language: string, format: Intl.DateTimeFormatOptions): string =>
  new Date(`${day}T12:00:00Z`).toLocaleDateString(language, { ...format, timeZone: 'UTC' })
