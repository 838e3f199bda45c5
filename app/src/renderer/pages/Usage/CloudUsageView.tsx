/*
 * Turns the daily rows into two cards with the month's totals and two charts of recent days. The
 * cards are the tabs of one tab list, and the chosen tab decides which series both charts draw.
 * Totals and points are derived from `rows` again on each render, so the tab is the only state
 * kept here. The cards cover the calendar month, whereas the charts cover the last 30 and the last
 * 7 days, so their sums need not agree.
 */
import { Check, type LucideIcon, Mic, Sparkles } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { DailyUsageRow } from '../../../services/account/supabaseUsageStats'
import { Badge } from '../../components/ui/Badge'
import { Tabs, TabsList, TabsTrigger } from '../../components/ui/Tabs'
import { MonthlyActivityChart, WeeklyActivityChart } from './ActivityCharts'
import { dailySeries, monthTotals, type SeriesKey } from './cloudUsageSeries'
import { SeriesValue, USAGE_CHART_COLORS, useValueText } from './SeriesValue'

/**
 * Both tabs name this id in `aria-controls`, and the monthly chart carries it as the tab panel.
 * The weekly chart follows the tab too but lies outside the panel.
 */
const PANEL_ID = 'usage-activity-panel'

type ChartTab = 'minutes' | 'ask'

/** The month's totals on two cards, which also choose what the charts below them show. */
export function CloudUsageView({ rows }: { rows: DailyUsageRow[] }) {
  const { t } = useTranslation('usageInsights', { keyPrefix: 'cloud' })
  const valueText = useValueText()
  const [tab, setTab] = useState<ChartTab>('minutes')
  const month = monthTotals(rows)
  // The points run from the oldest day to today. The weekly chart takes the last seven and
  // reverses them, so it gets today first.
  const days = dailySeries(rows, 30)
  // Both spans are checked because they differ. On the first of a month the month's total may hold
  // no file minutes while the charts still reach back to days that do.
  const hasFiles = month.fileMinutes > 0 || days.some(({ files }) => files > 0)
  const isAsk = tab === 'ask'
  // Files get a series of their own only if there are any; otherwise the minutes charts show
  // dictation alone. The ask tab never mixes its counts with minutes, which have another unit.
  const series: SeriesKey[] = isAsk ? ['ask'] : hasFiles ? ['dictation', 'files'] : ['dictation']

  return (
    <Tabs value={tab} onValueChange={(value) => setTab(value as ChartTab)} className="grid grid-cols-1 gap-3">
      <TabsList
        aria-label={t('cards.tablistLabel')}
        className="grid items-stretch gap-3 bg-transparent p-0 sm:grid-cols-2"
      >
        <UsageTabCard
          tab="minutes"
          icon={Mic}
          color={USAGE_CHART_COLORS.dictation}
          isSelected={!isAsk}
          value={valueText('dictation', month.minutes)}
        >
          {hasFiles && (
            <span className="mt-1 flex flex-wrap gap-x-3 gap-y-0.5 text-xs font-normal">
              <SeriesValue series="dictation" value={month.dictationMinutes} />
              <span className="flex gap-1">
                <SeriesValue series="files" value={month.fileMinutes} />
                {month.files > 0 && (
                  <span className="text-muted">· {t('cards.filesCount', { count: month.files })}</span>
                )}
              </span>
            </span>
          )}
        </UsageTabCard>
        <UsageTabCard
          tab="ask"
          icon={Sparkles}
          color={USAGE_CHART_COLORS.ask}
          isSelected={isAsk}
          value={valueText('ask', month.askRequests)}
        />
      </TabsList>
      <MonthlyActivityChart
        id={PANEL_ID}
        role="tabpanel"
        aria-labelledby={`usage-tab-${tab}`}
        days={days}
        series={series}
        title={t('charts.monthlyTitle')}
        description={t(isAsk ? 'charts.monthlyAskDescription' : 'charts.monthlyMinutesDescription')}
      />
      <WeeklyActivityChart
        days={days.slice(-7).reverse()}
        series={series}
        title={t('charts.weeklyTitle')}
        description={t(isAsk ? 'charts.weeklyAskDescription' : 'charts.weeklyMinutesDescription')}
      />
    </Tabs>
  )
}

interface UsageTabCardProps {
  tab: ChartTab
  icon: LucideIcon
  /**
   * A CSS colour for the icon, the same one that the card's series has in `USAGE_CHART_COLORS`.
   */
  color: string
  isSelected: boolean
  value: string
  /**
   * Extra lines under the value; the minutes card uses them to split its total into dictation and
   * files.
   */
  children?: ReactNode
}

/**
 * One card that acts as a tab. `isSelected` only adds the badge; the accent border follows the
 * `data-state` attribute of the trigger. The id built from `tab` must keep its form, since the
 * monthly chart takes its accessible name from it through `aria-labelledby`.
 */
function UsageTabCard({ tab, icon: Icon, color, isSelected, value, children }: UsageTabCardProps) {
  const { t } = useTranslation('usageInsights', { keyPrefix: 'cloud.cards' })
  return (
    <TabsTrigger
      value={tab}
      id={`usage-tab-${tab}`}
      aria-controls={PANEL_ID}
      className="flex flex-col items-stretch gap-1 rounded-xl border bg-surface p-4 text-left text-text hover:border-muted/50 active:scale-100! data-[state=active]:border-accent data-[state=active]:bg-surface data-[state=active]:shadow-none"
    >
      <span className="flex min-h-5 items-center gap-2 text-[0.8125rem]">
        <Icon className="size-4" style={{ color }} />
        {t(tab)}
        {isSelected && (
          <Badge className="ml-auto">
            <Check />
            {t('shownInCharts')}
          </Badge>
        )}
      </span>
      <span className="text-xl font-semibold tracking-tight tabular-nums">{value}</span>
      {children}
    </TabsTrigger>
  )
}
