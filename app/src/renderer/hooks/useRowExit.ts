import { type CSSProperties, useCallback, useState } from 'react'
import { useOnLeave } from './useOnLeave'
import { useWindowEvent } from './useWindowEvent'

export type RowKey = string | number

export interface Removal {
  /** Restores the row without committing. */
  cancel: () => void
  /** Commits now. */
  flush: () => void
}

export type Leave<Key extends RowKey> = (key: Key, commit: () => unknown, options: { holdMs: number }) => Removal

const STAGGER_MS = 30

/** Attributes for a row with the class `app-row` while it is being removed. */
export const leavingRowProps = (leavingIndex: number | undefined) =>
  leavingIndex === undefined
    ? {}
    : {
        'data-leaving': '',
        'aria-hidden': true,
        inert: true,
        style: { '--row-exit-delay': `${leavingIndex * STAGGER_MS}ms` } as CSSProperties,
      }

/**
 * Hides rows at once while their removal can still be undone. Pending removals are committed when the list unmounts, and
 * before an account switch, after which they would affect the wrong account.
 */
export function useRowExit<Key extends RowKey>() {
  const [leaving, setLeaving] = useState<ReadonlyMap<Key, number>>(new Map())
  const [waiting] = useState(() => new Map<Key, Removal>())

  const leave = useCallback<Leave<Key>>(
    (key, commit, { holdMs }) => {
      const earlier = waiting.get(key)
      if (earlier) return earlier

      async function finish(action?: () => unknown) {
        if (waiting.get(key) !== removal) return
        waiting.delete(key)
        clearTimeout(timer)
        try {
          await action?.()
        } finally {
          setLeaving((rows) => new Map([...rows].filter(([other]) => other !== key)))
        }
      }
      const removal: Removal = { cancel: () => void finish(), flush: () => void finish(commit) }
      const timer = setTimeout(removal.flush, holdMs)
      waiting.set(key, removal)
      setLeaving((rows) => new Map(rows).set(key, rows.size))
      return removal
    },
    [waiting],
  )

  const flushAll = useCallback(() => {
    for (const removal of [...waiting.values()]) removal.flush()
  }, [waiting])

  useWindowEvent('storage-namespace-leaving', flushAll)
  useOnLeave(flushAll)

  return { leave, leaving, flushAll }
}
