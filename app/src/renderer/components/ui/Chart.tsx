/*
 * Frames a Recharts chart with its series colours and renders the content of its tooltip. The
 * container publishes the config twice: as CSS variables for the drawing, and through context for
 * the tooltip, which finds labels and icons there by key. The tooltip first settles its heading,
 * then builds one row per item, either with the caller's formatter or from the config.
 */
import { type ComponentProps, type ComponentType, createContext, type ReactNode, useContext, useId } from 'react'
import { ResponsiveContainer, Tooltip, type TooltipPayloadEntry } from 'recharts'
import { twMerge } from 'tailwind-merge'
import { uiLocale } from '../../i18n/uiLocale'

/** The series of a chart, by key. Inside the chart a series' colour is `var(--color-KEY)`. */
type ChartConfig = Record<string, { label?: ReactNode; color?: string; theme?: string; icon?: ComponentType }>

/**
 * The empty default lets a tooltip work without a container: lookups miss, and rows fall back to
 * the item's own name.
 */
const ChartContext = createContext<ChartConfig>({})

interface ChartContainerProps extends ComponentProps<'div'> {
  config: ChartConfig
}

/** Sizes a chart to its box and gives it the colours of its series. */
export function ChartContainer({ config, className, style, children, ...props }: ChartContainerProps) {
  // `theme` wins over `color`. A series `words` with the colour `red` yields `--color-words: red`,
  // which the caller's `style` can still override.
  const colors = Object.entries(config).map(([key, { theme, color }]) => [`--color-${key}`, theme ?? color])
  return (
    <ChartContext value={config}>
      <div
        {...props}
        data-chart={useId()}
        style={{ ...Object.fromEntries(colors), ...style }}
        className={twMerge(
          'h-56 w-full min-w-0 text-xs [&_.recharts-cartesian-axis-tick-value]:fill-muted! [&_.recharts-cartesian-grid_line]:stroke-line',
          '[&_.recharts-curve.recharts-tooltip-cursor]:stroke-line [&_.recharts-rectangle.recharts-tooltip-cursor]:fill-marked [&_.recharts-rectangle.recharts-tooltip-cursor]:stroke-transparent',
          className,
        )}
      >
        <ResponsiveContainer>{children}</ResponsiveContainer>
      </div>
    </ChartContext>
  )
}

export const ChartTooltip = Tooltip

type Item = TooltipPayloadEntry

/**
 * Each mark is drawn in the current text colour, so the inline `color` set in the row reaches all
 * three shapes.
 */
const indicators = {
  dot: 'size-2.5 bg-current',
  line: 'w-1 self-stretch bg-current',
  dashed: 'self-stretch border-l-2 border-dashed border-current',
}

interface ChartTooltipContentProps {
  /** These three are filled in by the chart. */
  active?: boolean
  payload?: readonly Item[]
  label?: ReactNode

  className?: string
  indicator?: keyof typeof indicators
  hideLabel?: boolean
  hideIndicator?: boolean
  labelFormatter?: (label: ReactNode, items: readonly Item[]) => ReactNode
  labelClassName?: string
  formatter?: (
    value: NonNullable<Item['value']>,
    name: string,
    item: Item,
    index: number,
    point: Item['payload'],
  ) => ReactNode
  color?: string
  nameKey?: string
  labelKey?: string
}

export function ChartTooltipContent({
  active,
  payload: items = [],
  label,
  className,
  indicator = 'dot',
  hideLabel,
  hideIndicator,
  labelFormatter,
  labelClassName,
  formatter,
  color,
  nameKey,
  labelKey,
}: ChartTooltipContentProps) {
  const config = useContext(ChartContext)
  const [first] = items
  if (!active || !first) return null

  // A string label is looked up as a config key and otherwise shown as it is. With `labelKey`, or
  // a label that is no string, the text comes from the config alone, by the first item's key if
  // `labelKey` is absent, and may be undefined.
  const labelText =
    !labelKey && typeof label === 'string'
      ? (config[label]?.label ?? label)
      : config[String(labelKey ?? first.dataKey ?? first.name ?? 'value')]?.label
  const title = labelFormatter ? labelFormatter(labelText, items) : labelText
  const heading = !hideLabel && title && <div className={twMerge('font-medium', labelClassName)}>{title}</div>
  // A lone item with a `line` or `dashed` mark takes the heading into its row, so the mark
  // stretches beside both lines of text.
  const isHeadingInRow = items.length === 1 && indicator !== 'dot'

  function row(item: Item, index: number) {
    // The formatter replaces the whole row, mark included. A value of 0 still reaches it, but an
    // item without a name gets the standard row.
    if (formatter && item.value !== undefined && item.name) {
      return formatter(item.value, String(item.name), item, index, item.payload)
    }
    const series = config[String(nameKey ?? item.name ?? item.dataKey ?? 'value')]
    const mark = !hideIndicator && (
      <span
        className={twMerge('shrink-0 rounded-xs', indicators[indicator])}
        style={{ color: color ?? item.payload?.fill ?? item.color }}
      />
    )
    return (
      <>
        {series?.icon ? <series.icon /> : mark}
        <div className="grid flex-1 gap-1">
          {isHeadingInRow && heading}
          <span className="text-muted">{series?.label ?? item.name}</span>
        </div>
        {item.value ? (
          <span className="self-end font-medium tabular-nums">{item.value.toLocaleString(uiLocale())}</span>
        ) : null}
      </>
    )
  }

  return (
    <div
      className={twMerge(
        'grid min-w-32 gap-1.5 rounded-lg border bg-surface px-3 py-2 text-xs shadow-lg shadow-black/10',
        className,
      )}
    >
      {!isHeadingInRow && heading}
      {items.map((item, index) => (
        <div key={String(item.dataKey ?? item.name)} className="flex items-center gap-2 [&>svg]:size-3">
          {row(item, index)}
        </div>
      ))}
    </div>
  )
}
