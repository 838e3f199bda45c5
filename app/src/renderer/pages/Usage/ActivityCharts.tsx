/*
 * Draws usage per day as stacked bars, upright for a month and lying for a week. Both charts take
 * the same rows and series and share the card, the bars and the tooltip. The order of `series`
 * sets the stacking order, and the colours go from `configOf` to the bars by way of CSS variables.
 */
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { Bar, BarChart, type BarProps, CartesianGrid, XAxis, YAxis } from 'recharts'
import { sumOf } from '../../../services/usage/usageRows'
import { formatDay } from '../../../utils/calendarDays'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '../../components/ui/Card'
import { ChartContainer, ChartTooltip, ChartTooltipContent } from '../../components/ui/Chart'
import type { SeriesKey, UsagePoint } from './cloudUsageSeries'
import { SeriesValue, USAGE_CHART_COLORS } from './SeriesValue'

/**
 * Everything besides the two texts is passed on to the card.
 */
interface ChartCardProps extends ComponentProps<typeof Card> {
  title: string
  description: string
}

interface ActivityChartProps extends ChartCardProps {
  /**
   * Each row holds its day under `date` and one number under each series key, which is how the
   * bars find their values.
   */
  days: UsagePoint[]
  series: SeriesKey[]
}

const AXIS = { tickLine: false, axisLine: false, tickMargin: 8 }
const MARGIN = { top: 8, right: 12, bottom: 0, left: 0 }

/**
 * The legend shows each series with its sum over all days, and appears only if there is more than
 * one series. The card's description also names the chart for screen readers.
 */
export function MonthlyActivityChart({ days, series, ...card }: ActivityChartProps) {
  const { language } = useTranslation().i18n
  // `minTickGap` on the axis drops labels that would stand too close, so not every day of a month
  // is labelled.
  const tick = (day: string) => formatDay(day, language, { month: 'short', day: 'numeric' })
  return (
    <ChartCard {...card}>
      <ChartContainer config={configOf(series)} className="h-[220px]">
        <BarChart data={days} margin={MARGIN} aria-label={card.description}>
          <CartesianGrid vertical={false} />
          <XAxis {...AXIS} dataKey="date" tickFormatter={tick} minTickGap={28} />
          <YAxis {...AXIS} allowDecimals={false} width="auto" />
          <DayTooltip />
          <StackedBars series={series} maxBarSize={18} />
        </BarChart>
      </ChartContainer>
      {series.length > 1 && (
        <div className="mt-3 flex flex-wrap justify-center gap-x-5 gap-y-1 text-xs">
          {series.map((key) => (
            <SeriesValue key={key} series={key} value={sumOf(days, key)} />
          ))}
        </div>
      )}
    </ChartCard>
  )
}

/**
 * In recharts, `layout="vertical"` makes the bars lie flat. The axes therefore change roles: the X
 * axis carries the numbers and the Y axis the days.
 */
export function WeeklyActivityChart({ days, series, ...card }: ActivityChartProps) {
  const { language } = useTranslation().i18n
  // Expects days written as YYYY-MM-DD. `slice(8)` takes the last two digits and `Number` removes
  // a leading zero, so "07" becomes 7 and follows the short weekday.
  const tick = (day: string) => `${formatDay(day, language, { weekday: 'short' })} ${Number(day.slice(8))}`
  return (
    <ChartCard {...card}>
      <ChartContainer config={configOf(series)} className="h-[300px]">
        <BarChart data={days} layout="vertical" margin={MARGIN} aria-label={card.description}>
          <CartesianGrid horizontal={false} />
          <XAxis {...AXIS} type="number" allowDecimals={false} />
          <YAxis {...AXIS} type="category" dataKey="date" tickFormatter={tick} width={64} />
          <DayTooltip />
          <StackedBars series={series} barSize={12} />
        </BarChart>
      </ChartContainer>
    </ChartCard>
  )
}

/**
 * The keys have to equal the series keys, because the bars refer to their colour as `--color-`
 * plus the key.
 */
const configOf = (series: SeriesKey[]) =>
  Object.fromEntries(series.map((key) => [key, { color: USAGE_CHART_COLORS[key] }]))

/**
 * Title and description are taken out of the props here, so they do not end up as attributes of
 * the card.
 */
const ChartCard = ({ title, description, children, ...props }: ChartCardProps) => (
  <Card {...props}>
    <CardHeader className="pb-3">
      <CardTitle>{title}</CardTitle>
      <CardDescription className="text-[0.8125rem]">{description}</CardDescription>
    </CardHeader>
    <CardContent>{children}</CardContent>
  </Card>
)

/**
 * The shared `stackId` puts the series of one day on top of each other. The outline in the surface
 * colour looks like a gap between the segments, so a single series gets a width of 0. The caller
 * passes either a fixed bar size or an upper limit.
 */
const StackedBars = ({ series, ...size }: { series: SeriesKey[] } & Pick<BarProps, 'barSize' | 'maxBarSize'>) =>
  series.map((key) => (
    <Bar
      {...size}
      key={key}
      dataKey={key}
      stackId="day"
      fill={`var(--color-${key})`}
      stroke="var(--color-surface)"
      strokeWidth={series.length > 1 ? 2 : 0}
      isAnimationActive={false}
    />
  ))

/**
 * Writes the raw day as weekday, month and day, and shows each value with the same component as
 * the legend. recharts hands over the `dataKey` of a bar as its name, which is why `key` can be
 * treated as a series key.
 */
function DayTooltip() {
  const { language } = useTranslation().i18n
  return (
    <ChartTooltip
      isAnimationActive={false}
      content={
        <ChartTooltipContent
          labelFormatter={(day) =>
            formatDay(String(day), language, { weekday: 'short', month: 'short', day: 'numeric' })
          }
          formatter={(value, key) => <SeriesValue series={key as SeriesKey} value={Number(value)} className="flex-1" />}
        />
      }
    />
  )
}
