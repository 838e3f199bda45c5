/*
 * Compares the recordings named by history entries with those still stored, and does so again
 * whenever the `entries` array changes identity.
 */
import { useEffect, useState } from 'react'
import { listRecordings } from '../../services/recordings'
import type { HistoryEntry } from '../../shared/historyEntry'

/** The recordings that these entries name and that no longer exist. */
export function useDeletedRecordings(entries: HistoryEntry[]): ReadonlySet<number> {
  const [deleted, setDeleted] = useState<ReadonlySet<number>>(new Set())
  useEffect(() => {
    let isCurrent = true
    async function compare() {
      const existing = await listRecordings()
      // Entries without an `audioTimestamp` drop out here. If the rest name 5 and 7 and only 5
      // exists, the result is {7}.
      const named = entries.flatMap(({ audioTimestamp }) => audioTimestamp ?? [])
      if (isCurrent) setDeleted(new Set(named.filter((recording) => !existing.has(recording))))
    }
    compare().catch((error) => console.warn('The saved recordings cannot be listed:', error))
    return () => {
      isCurrent = false
    }
  }, [entries])
  return deleted
}
