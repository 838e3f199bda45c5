/*
 * Subscribes to the stored transcription history and returns it reversed, in a copy that is
 * rebuilt only when the stored array changes.
 */
import { useMemo, useSyncExternalStore } from 'react'
import { getTranscriptionHistoryState } from '../../services/settings/historySettings'
import { on } from '../../services/windowEvents'

const subscribe = (onChange: () => void) =>
  on(['transcription-history-updated', 'history-restore-finished', 'storage-namespace-changed'], onChange)

/** The account's entries, newest first, and whether a restore is still in progress. */
export function useTranscriptionHistory() {
  // Two separate snapshots, because React compares them by identity: an object built at each read
  // would look like a change every time.
  const stored = useSyncExternalStore(subscribe, () => getTranscriptionHistoryState().entries)
  const restoring = useSyncExternalStore(subscribe, () => getTranscriptionHistoryState().restoring)
  const entries = useMemo(() => stored.toReversed(), [stored])
  return { entries, restoring }
}
