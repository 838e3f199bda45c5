/** This window's copy of the account's history. Only the main window changes it. */
import { type HistoryEntry, historySyncId, isOnDeviceHistoryEntry } from '../../shared/historyEntry'
import { getProviderMode } from '../providers'
import { dropUnsavedRecording } from '../recordings'
import { on, raise } from '../windowEvents'
import {
  clearEntries,
  deleteRecordingsOf,
  historyOf,
  historyToChange,
  noteLastDictation,
  readLastDictation,
  restoreFromDataFile,
  storeEntries,
  storeEntry,
  storeFallbackCopy,
} from './accountHistory'
import { CANCELLED_ERROR, INTERRUPTED_ERROR } from './historyEntryStatus'
import { holdSnapshotWrites, noteSnapshotChange, persistSnapshotNow, persistSnapshotSoon } from './persistentSnapshot'
import { oneOf, setting } from './setting'

const HISTORY_PERSIST_DEBOUNCE_MS = 800

/**
 * For the main window. For each account that signs in, recovers the entries that earlier runs lost or could not store.
 */
export function setupTranscriptionHistory(): void {
  on('storage-namespace-changed', () => {
    recoverEntries()
    raise('transcription-history-updated')
  })
  recoverEntries()
}

async function recoverEntries(): Promise<void> {
  const history = historyOf()
  // Asks for a lost history first: once the copy is stored, the history no longer counts as lost.
  const restore = restoreFromDataFile(history)
  storeFallbackCopy(history)
  holdSnapshotWrites(restore)
  const hasRestored = await restore
  if (hasRestored === undefined) return
  raise(hasRestored ? 'transcription-history-updated' : 'history-restore-finished')
}

/** Oldest first. This is the live list, so change it only through the functions below. */
export const getTranscriptionHistory = (namespace?: string): HistoryEntry[] => historyOf(namespace).entries

export const findHistoryEntry = (timestamp: number | null, namespace?: string): HistoryEntry | undefined =>
  getTranscriptionHistory(namespace).find((entry) => entry.timestamp === timestamp)

/** The newest entry that is wanted. After the clock was set back, the last dictation counts as newest, whatever its timestamp. */
export function findNewestEntry(isWanted: (entry: HistoryEntry) => boolean): HistoryEntry | undefined {
  const last = findHistoryEntry(readLastDictation())
  return last && isWanted(last) ? last : getTranscriptionHistory().findLast(isWanted)
}

export function getTranscriptionHistoryState(): { entries: HistoryEntry[]; restoring: boolean } {
  const { entries, isRestoring } = historyOf()
  return { entries, restoring: isRestoring }
}

/** Raises no event: the caller does. */
export function saveTranscriptionHistory(list: HistoryEntry[]): void {
  const isComplete = historyOf().isRead
  const history = historyToChange()
  // A list built without the stored entries must not replace them.
  storeEntries(history, isComplete ? list : [...history.entries, ...list])
  persistSnapshotSoon(HISTORY_PERSIST_DEBOUNCE_MS)
}

export function addTranscriptionToHistory(item: HistoryEntry, namespace?: string): void {
  const entry = { ...item, serviceMode: item.serviceMode ?? getProviderMode() }
  if (isOnDeviceHistoryEntry(entry)) entry.processedOn = 'device'
  const history = historyToChange(namespace)
  storeEntry(history, entry)
  if (entry.kind !== 'file') noteLastDictation(history, entry.timestamp)
  noteSnapshotChange()
  raise('transcription-history-updated')
}

/** Returns the changed entry, or null when there is none. */
export function updateTranscriptionHistoryEntry(
  timestamp: number,
  updates: Partial<HistoryEntry>,
  namespace?: string,
): HistoryEntry | null {
  const history = historyToChange(namespace)
  const entry = history.entries.findLast((entry) => entry.timestamp === timestamp)
  if (!entry) return null

  const updated = { ...entry, ...updates }
  if (updated.status === 'completed' && dropUnsavedRecording(timestamp)) updated.audioTimestamp = null
  storeEntry(history, updated)
  noteSnapshotChange()
  raise('transcription-history-updated')
  return updated
}

export function cancelTranscriptionHistoryEntry(timestamp: number, namespace?: string): HistoryEntry | null {
  const changes = { status: 'cancelled', error: CANCELLED_ERROR, updatedAt: Date.now() } as const
  return updateTranscriptionHistoryEntry(timestamp, changes, namespace)
}

/** Ends the entries that an earlier page was still working on, and returns their timestamps. */
export function endInterruptedEntries(): number[] {
  const interrupted = historyOf()
    .interrupted.splice(0)
    .flatMap((timestamp) => findHistoryEntry(timestamp) ?? [])
    // Another copy of the list may have held the finished entry.
    .filter(({ status }) => status !== 'completed')
  return interrupted.map(({ timestamp, text, regenerationStartedAt }) => {
    // An interrupted regeneration leaves the earlier text.
    const hasText = Boolean(text && regenerationStartedAt)
    const failure = { status: 'failed', error: INTERRUPTED_ERROR } as const
    updateTranscriptionHistoryEntry(timestamp, hasText ? { status: 'completed', error: null } : failure)
    return timestamp
  })
}

export const deleteTranscriptionHistoryItem = (timestamp: number): void => deleteTranscriptionHistoryItems([timestamp])

/** Makes one write and raises one deletion event, however many entries are deleted. */
export function deleteTranscriptionHistoryItems(timestamps: Iterable<number>): void {
  const doomed = new Set(timestamps)
  for (const timestamp of doomed) dropUnsavedRecording(timestamp)
  const history = historyToChange()
  const deleted = history.entries.filter((entry) => doomed.has(entry.timestamp))
  storeEntries(
    history,
    history.entries.filter((entry) => !doomed.has(entry.timestamp)),
  )
  deleteRecordingsOf(deleted, history)
  // Write immediately: after a quit during the delay, the next start would restore the entry from the data file.
  persistSnapshotNow()
  raise('transcription-history-updated')
  if (deleted.length) raise('transcription-history-deleted', { syncIds: deleted.map(historySyncId) })
}

/** With `everywhere`, also clears it on the account's other devices. */
export function clearAllTranscriptionHistory({ everywhere = false } = {}): void {
  if (everywhere) raise('transcription-history-deleted', { all: true })
  clearEntries(historyOf())
  persistSnapshotNow()
  raise('transcription-history-updated')
}

export const HISTORY_REGENERATE_MODES = { FAST: 'fast', TRANSLATE: 'translate' } as const
export type HistoryRegenerateMode = (typeof HISTORY_REGENERATE_MODES)[keyof typeof HISTORY_REGENERATE_MODES]

const regenerateMode = setting<HistoryRegenerateMode>({
  key: 'history_regenerate_mode',
  scope: 'account',
  stored: 'text',
  fallback: 'fast',
  read: oneOf(Object.values(HISTORY_REGENERATE_MODES)),
})
export const getHistoryRegenerateMode = regenerateMode.get
export function saveHistoryRegenerateMode(mode: HistoryRegenerateMode): void {
  regenerateMode.save(mode)
  persistSnapshotSoon(HISTORY_PERSIST_DEBOUNCE_MS)
}
