/*
 * Shows the history ten rows at a time, with a button for more, and draws placeholders or an empty
 * message when there are no entries. The caller supplies the function that draws a row, which must
 * set the row's key.
 */
import { History } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import type { HistoryEntry } from '../../../shared/historyEntry'
import { Button } from '../../components/ui/Button'
import { EmptyState } from '../../components/ui/EmptyState'
import { Skeleton } from '../../components/ui/Skeleton'

const PAGE_SIZE = 10

interface HistoryListProps {
  entries: HistoryEntry[]
  restoring: boolean
  /** Draws one row. */
  children: (entry: HistoryEntry) => ReactNode
}

export function HistoryList({ entries, restoring, children: drawRow }: HistoryListProps) {
  const { t } = useTranslation('history', { keyPrefix: 'list' })
  const list = useRef<HTMLUListElement>(null)
  const [visibleCount, setVisibleCount] = useState(PAGE_SIZE)
  const largestCount = Math.max(PAGE_SIZE, entries.length)
  // Shrinks the count during render when entries have gone. With 30 rows shown and 29 deleted, it
  // falls from 30 to 10, so a list that grows again starts with one page. The new count equals the
  // maximum, so the check does not repeat.
  if (visibleCount > largestCount) setVisibleCount(largestCount)

  function loadMore() {
    // flushSync puts the new rows in the DOM before the next statement looks for one. There
    // visibleCount is still the old value: after 10 rows, index 10 is the eleventh, the first new
    // one.
    flushSync(() => setVisibleCount(visibleCount + PAGE_SIZE))
    // Focus the first new row: the button has moved out of view or is gone.
    list.current?.children[visibleCount]?.querySelector('button')?.focus()
  }

  if (!entries.length)
    return restoring ? <Placeholders label={t('restoring')} /> : <EmptyState icon={History} title={t('empty')} />
  return (
    <>
      <ul ref={list} className="divide-y">
        {entries.slice(0, visibleCount).map((entry) => drawRow(entry))}
      </ul>
      {entries.length > visibleCount && (
        <div className="border-t p-2">
          <Button variant="ghost" size="sm" className="w-full" onClick={loadMore}>
            {t('loadMore')}
          </Button>
        </div>
      )}
    </>
  )
}

const Placeholders = ({ label }: { label: string }) => (
  <div role="status" className="divide-y">
    <span className="sr-only">{label}</span>
    {['w-4/5', 'w-3/5', 'w-2/3'].map((width) => (
      <div key={width} className="grid gap-3 p-5">
        <Skeleton className="h-3 w-40" />
        <Skeleton className={width} />
      </div>
    ))}
  </div>
)
