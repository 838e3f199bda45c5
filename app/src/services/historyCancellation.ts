import { isInFlightHistoryEntry } from './settings/historyEntryStatus'
import {
  cancelTranscriptionHistoryEntry,
  findHistoryEntry,
  updateTranscriptionHistoryEntry,
} from './settings/historySettings'
import { raise } from './windowEvents'

/** Cancels the dictation or regeneration of an entry, so that nothing is pasted or stored. Other runs continue. */
export function cancelEntryProcessing(timestamp: number): void {
  const entry = findHistoryEntry(timestamp)
  if (!entry || !isInFlightHistoryEntry(entry)) return

  // Written here as well as by the run: an entry left in flight by the last session has no run.
  if (entry.status === 'regenerating' && entry.text) {
    updateTranscriptionHistoryEntry(timestamp, { status: 'completed', error: null, updatedAt: Date.now() })
  } else {
    cancelTranscriptionHistoryEntry(timestamp)
  }
  raise('history-entry-cancelled', { timestamp })
}
