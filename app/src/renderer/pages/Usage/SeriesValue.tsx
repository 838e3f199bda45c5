import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { uiLocale } from '../../i18n/uiLocale'
import type { SeriesKey } from './cloudUsageSeries'

export const USAGE_CHART_COLORS: Record<SeriesKey, string> = {
  dictation: 'var(--color-chart-1)',
  files: 'var(--color-chart-3)',
  ask: 'var(--color-chart-2)',
}

/** Writes a series' value with its unit: "12 min" or "1 query". */
export function useValueText() {
  const { t } = useTranslation('usageInsights', { keyPrefix: 'cloud.cards' })
  return (series: SeriesKey, value: number) => {
    const count = Math.round(value)
    return `${count.toLocaleString(uiLocale())} ${series === 'ask' ? t('queries', { count }) : t('minutesUnit')}`
  }
}

/** A series' colour, name and value, as the cards, the legend and the tooltips list them. */
export function SeriesValue({ series, value, className }: { series: SeriesKey; value: number; className?: string }) {
  const { t } = useTranslation('usageInsights', { keyPrefix: 'cloud.cards' })
  const valueText = useValueText()
  return (
    <span className={twMerge('flex items-center gap-1.5 whitespace-nowrap', className)}>
      <span className="size-2.5 shrink-0 rounded-xs" style={{ background: USAGE_CHART_COLORS[series] }} />
      <span className="flex-1 text-muted">{t(series)}</span>
      <span className="font-medium tabular-nums">{valueText(series, value)}</span>
    </span>
  )
}
