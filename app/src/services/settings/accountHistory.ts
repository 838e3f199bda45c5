/**
 * Stores the account's history, encrypted, through the main process. When that fails, the list is kept as a fallback copy in the
 * window storage until a write succeeds, so an existing copy is always the newer list. A lost history is restored from the data file.
 */
import { type HistoryChange, type HistoryEntry, recordingOf } from '../../shared/historyEntry'
import { dropUnsavedRecording } from '../recordings'
import { isInFlightHistoryEntry } from './historyEntryStatus'
import { normalizeHistoryEntries, withEntry } from './historyList'
import { isWiped } from './persistentSnapshot'
import { getEnablePersistentStorage } from './persistentStorageSettings'
import {
  getStorageNamespace,
  inNamespace,
  isNamespaceRetired,
  namespacesWith,
  storageGetOwnJSON,
} from './storageNamespace'

export interface AccountHistory {
  readonly namespace: string
  entries: HistoryEntry[]
  /** What an earlier page was still working on. No run outlives its page. */
  interrupted: number[]
  /** False until the stored list has been read: a write before that would wipe entries that this window has never seen. */
  isRead: boolean
  /** Whether the main process has been given every change so far, so that the next one can be sent on its own. */
  isStored: boolean
  isRestoring: boolean
}

const FALLBACK_KEY = 'transcription_history'
const LAST_DICTATION_KEY = 'last_dictation'

/** The signed-in account's history. */
let current: AccountHistory | undefined

/** Pages outside the application have only the window storage. */
const mainStore = (): typeof window.desktopAPI | undefined => globalThis.window?.desktopAPI

/** A long job passes the namespace it started in, because another account may have signed in meanwhile. */
export function historyOf(namespace = getStorageNamespace()): AccountHistory {
  if (current?.namespace === namespace && mainStore()) return current
  const history: AccountHistory = {
    namespace,
    entries: normalizeHistoryEntries(storageGetOwnJSON(FALLBACK_KEY, null, namespace)),
    interrupted: [],
    isRead: false,
    isStored: false,
    isRestoring: false,
  }
  readStoredEntries(history)
  if (namespace === getStorageNamespace()) current = history
  return history
}

/** Retries a failed first read, so that a change is applied to the complete list. */
export function historyToChange(namespace?: string): AccountHistory {
  const history = historyOf(namespace)
  if (!history.isRead) readStoredEntries(history)
  return history
}

function readStoredEntries(history: AccountHistory): void {
  const bridge = mainStore()
  if (!bridge) return
  try {
    const stored = bridge.getTranscriptionHistorySync(history.namespace)
    if (!Array.isArray(stored)) throw new Error('The stored history cannot be read at the moment.')
    history.isStored = stored.length > 0 && history.entries.length === 0
    const found: HistoryEntry[] = [...stored, ...history.entries]
    history.interrupted = found
      .filter((entry) => entry && isInFlightHistoryEntry(entry))
      .map(({ timestamp }) => timestamp)
    history.entries = normalizeHistoryEntries(found)
    history.isRead = true
  } catch (error) {
    console.error('HistorySettings: Failed to load secure history', error)
  }
}

/** Stores a new list. Its entries must be new objects where they differ from those of the old one. */
export function storeEntries(history: AccountHistory, entries: HistoryEntry[]): void {
  const before = history.entries
  const after = normalizeHistoryEntries(entries)
  store(history, after, () => changesBetween(before, after))
}

/** The same for a single new or changed entry, which takes no longer in a long list than in a short one. */
export function storeEntry(history: AccountHistory, given: HistoryEntry): void {
  for (const entry of normalizeHistoryEntries([given])) store(history, withEntry(history.entries, entry), () => [entry])
}

/** Sending a long list whole would block this page and the main process, and with them the next dictation. */
function store(history: AccountHistory, entries: HistoryEntry[], changes: () => HistoryChange[]): void {
  if (isNamespaceRetired(history.namespace)) return
  history.entries = entries
  const bridge = mainStore()
  if (!bridge || !history.isRead) writeFallbackCopy(history)
  else if (!history.isStored) storeAll(history, bridge)
  else
    bridge.changeTranscriptionHistory(history.namespace, changes()).then(
      ({ success }) => success || storeAll(history, bridge),
      () => storeAll(history, bridge),
    )
}

function storeAll(history: AccountHistory, bridge: typeof window.desktopAPI): void {
  bridge.setTranscriptionHistory(history.namespace, history.entries).then(
    ({ success }) => {
      if (success) {
        history.isStored = true
        removeFallbackCopy(history)
        return
      }
      console.warn('HistorySettings: Secure history unavailable, falling back to local storage.')
      writeFallbackCopy(history)
    },
    (error) => {
      console.error('HistorySettings: Failed to persist secure history, falling back to local storage.', error)
      writeFallbackCopy(history)
    },
  )
}

function changesBetween(before: HistoryEntry[], after: HistoryEntry[]): HistoryChange[] {
  const known = new Set(before)
  const kept = new Set(after.map(({ timestamp }) => timestamp))
  const deleted = before.filter(({ timestamp }) => !kept.has(timestamp))
  return [
    ...deleted.map(({ timestamp }) => ({ timestamp, isDeleted: true }) as const),
    ...after.filter((entry) => !known.has(entry)),
  ]
}

export function clearEntries(history: AccountHistory): void {
  const { entries } = history
  for (const { timestamp } of entries) dropUnsavedRecording(timestamp)
  history.entries = []
  history.isStored = false
  history.isRestoring = false
  removeFallbackCopy(history)
  mainStore()
    ?.clearTranscriptionHistory(history.namespace)
    .catch((error) => console.error('HistorySettings: Failed to clear secure history', error))
  deleteRecordingsOf(entries, history)
}

/** Call after the deletion: the main process keeps a recording that one of its entries still names. */
export function deleteRecordingsOf(deleted: HistoryEntry[], { namespace, entries }: AccountHistory): void {
  const named = new Set([...entries.map(recordingOf), ...recordingsInFallbackCopies(namespace)])
  const recordings = deleted.map(recordingOf).filter((recording) => !named.has(recording))
  if (!recordings.length) return
  mainStore()
    ?.deleteRecordingsOfEntries(namespace, recordings)
    .catch((error) => console.warn('The recordings of deleted entries stay until the next start:', error))
}

/** Sends the main process the entries that an earlier run could not store. */
export function storeFallbackCopy(history: AccountHistory): void {
  const copy = storageGetOwnJSON(FALLBACK_KEY)
  if (Array.isArray(copy) && copy.length) storeEntries(history, history.entries)
  else if (copy !== null) removeFallbackCopy(history)
}

/** Returns whether entries were restored, or undefined when the history was cleared or the account changed meanwhile. */
export async function restoreFromDataFile(history: AccountHistory): Promise<boolean | undefined> {
  const bridge = mainStore()
  if (!bridge || !getEnablePersistentStorage()) return undefined

  history.isRestoring = true
  const isCurrent = () => history.isRestoring && history === current
  let hasRestored = false
  try {
    const { transcriptionHistory, changeCount } = await bridge.readLostTranscriptionHistory(history.namespace)
    if (isCurrent() && !isWiped(history.namespace, changeCount)) {
      hasRestored = addMissingEntries(history, transcriptionHistory)
    }
  } catch (error) {
    console.warn('HistorySettings: Failed to restore history from persistent snapshot', error)
  }
  if (!isCurrent()) return undefined
  history.isRestoring = false
  return hasRestored
}

function addMissingEntries(history: AccountHistory, saved: unknown): boolean {
  const { entries } = historyToChange(history.namespace)
  const known = new Set(entries.map(({ timestamp }) => timestamp))
  const missing = normalizeHistoryEntries(saved).filter(({ timestamp }) => !known.has(timestamp))
  if (!missing.length) return false

  storeEntries(history, [...missing, ...entries])
  console.log('[HistoryRetention] Restored history entries from persistent snapshot', {
    namespace: history.namespace,
    restoredCount: history.entries.length,
  })
  return true
}

/** The recordings used by other accounts' fallback copies, which the main process does not know about. */
export const recordingsInFallbackCopies = (exceptNamespace?: string): number[] =>
  namespacesWith(FALLBACK_KEY)
    .filter((namespace) => namespace !== exceptNamespace)
    .flatMap((namespace) => normalizeHistoryEntries(storageGetOwnJSON(FALLBACK_KEY, null, namespace)))
    .map(recordingOf)

// Uses the history's own namespace, because the account may change before the main process replies.
const fallbackKey = ({ namespace }: AccountHistory) => inNamespace(namespace, FALLBACK_KEY)
const removeFallbackCopy = (history: AccountHistory) => window.localStorage.removeItem(fallbackKey(history))

function writeFallbackCopy(history: AccountHistory): void {
  history.isStored = false
  if (isNamespaceRetired(history.namespace)) return
  try {
    window.localStorage.setItem(fallbackKey(history), JSON.stringify(history.entries))
  } catch (error) {
    console.error('HistorySettings: The history is kept in memory only', error)
  }
}

/** The timestamp of the account's last dictation, if that is not the newest one because the clock was set back. */
export const readLastDictation = (): number | null => storageGetOwnJSON(LAST_DICTATION_KEY) as number | null

/**
 * Noted only while the clock is behind the newest entry. A crash loses what the window storage was given last, and after it a note
 * of every dictation would name an older one.
 */
export function noteLastDictation({ namespace, entries }: AccountHistory, timestamp: number): void {
  if (isNamespaceRetired(namespace)) return
  const key = inNamespace(namespace, LAST_DICTATION_KEY)
  try {
    if (Number(entries.at(-1)?.timestamp) > Date.now()) window.localStorage.setItem(key, String(timestamp))
    else window.localStorage.removeItem(key)
  } catch (error) {
    console.warn('HistorySettings: The last dictation cannot be noted', error)
  }
}
