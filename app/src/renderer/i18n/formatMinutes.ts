import i18next from 'i18next'

/** "2h 5m" or "45m", or a dash for zero. */
export function formatMinutes(total: number): string {
  if (!Number.isFinite(total) || total <= 0) return '—'
  const whole = Math.round(total)
  const minutes = whole % 60
  return whole < 60
    ? i18next.t('homeInsights:duration.minutes', { minutes })
    : i18next.t('homeInsights:duration.hours', { hours: Math.floor(whole / 60), minutes })
}
