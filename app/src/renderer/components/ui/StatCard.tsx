import { twMerge } from 'tailwind-merge'
import { Card } from './Card'

export interface StatCardProps {
  title: string
  value: string
  caption?: string
  /** Greys out the value while there is no data yet. */
  isQuiet?: boolean
}

/** One figure, as a child of a `dl` grid. The values of a row stay on one line when a title wraps. */
export const StatCard = ({ title, value, caption, isQuiet }: StatCardProps) => (
  <Card className="row-span-3 grid min-w-0 grid-rows-subgrid gap-y-0 p-4">
    <dt className="text-[0.8125rem] text-muted">{title}</dt>
    <dd className={twMerge('mt-1 text-xl font-semibold tracking-tight tabular-nums', isQuiet && 'text-muted')}>
      {value}
    </dd>
    {caption && <dd className="mt-0.5 text-xs text-muted">{caption}</dd>}
  </Card>
)
