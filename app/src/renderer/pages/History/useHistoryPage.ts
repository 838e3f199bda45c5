/*
 * Combines the stored history with two pieces of view state: the timestamps that are ticked and
 * the rows that are leaving after a deletion. The timestamp serves as an entry's identity
 * throughout. The selection is derived from both, so exporting and deleting the selected entries
 * leave out rows that are on their way out.
 */
import { useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import {
  clearAllTranscriptionHistory,
  deleteTranscriptionHistoryItem,
  deleteTranscriptionHistoryItems,
} from '../../../services/settings/historySettings'
import { showUndoDeleteToast } from '../../components/ui/showUndoDeleteToast'
import { useRowExit } from '../../hooks/useRowExit'
import { useTranscriptionHistory } from '../../hooks/useTranscriptionHistory'
import { exportEntries } from './historyFiles'

/** The page's entries, which of them are selected, and the ways to delete them. */
export function useHistoryPage() {
  const { t } = useTranslation('history')
  const { entries, restoring } = useTranscriptionHistory()
  const { leave, leaving, flushAll } = useRowExit<number>()
  const [ticked, setTicked] = useState<ReadonlySet<number>>(new Set())

  // The hook still returns the unfiltered entries together with leaving, so that the page can
  // render a row while it leaves.
  const present = useMemo(() => entries.filter(({ timestamp }) => !leaving.has(timestamp)), [entries, leaving])
  // ticked may still hold timestamps whose entries are gone; filtering present drops them here.
  const selected = useMemo(() => present.filter(({ timestamp }) => ticked.has(timestamp)), [present, ticked])
  // Without the first condition an empty list would count as fully selected, since 0 equals 0.
  const isAllSelected = selected.length > 0 && selected.length === present.length
  const selectNone = () => setTicked(new Set())

  function select(timestamp: number, isSelected: boolean) {
    setTicked((before) => {
      // A new Set is needed, because React ignores a state update that returns the same object.
      const after = new Set(before)
      if (isSelected) after.add(timestamp)
      else after.delete(timestamp)
      return after
    })
  }

  return {
    entries,
    restoring,
    leaving,
    selected,
    isAllSelected,
    isSelected: (timestamp: number) => ticked.has(timestamp),
    select,
    // With 2 of 3 rows selected this ticks all 3, and the next call clears them.
    toggleAll: () => setTicked(new Set(isAllSelected ? [] : present.map(({ timestamp }) => timestamp))),

    exportSelected() {
      exportEntries(selected)
      selectNone()
    },

    deleteWithUndo(timestamp: number) {
      // Unticked first, so that the row does not come back selected when the deletion is undone.
      select(timestamp, false)
      showUndoDeleteToast(leave, timestamp, () => deleteTranscriptionHistoryItem(timestamp), {
        message: t('undoToast.deleted'),
        undoLabel: t('undoToast.undo'),
      })
    },

    deleteSelected() {
      deleteTranscriptionHistoryItems(selected.map(({ timestamp }) => timestamp))
      selectNone()
    },

    clearAll(options?: { everywhere: boolean }) {
      // A held deletion must still reach the other devices, and its toast can no longer undo anything.
      flushAll()
      clearAllTranscriptionHistory(options)
      selectNone()
    },
  }
}
