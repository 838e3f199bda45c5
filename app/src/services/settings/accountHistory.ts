/**
 * Stores the account's history, encrypted, through the main process. When that fails, the list is kept as a fallback copy in the
 * window storage until a write succeeds, so an existing copy is always the newer list. Lost entries are restored from the data file.
 */
import type { HistoryEntry } from '../../shared/historyEntry'
import { normalizeHistoryEntries } from './historyList'
import { readCurrentDataFile } from './persistentSnapshot'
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
    history.entries = normalizeHistoryEntries([...stored, ...history.entries])
    history.isRead = true
  } catch (error) {
    console.error('HistorySettings: Failed to load secure history', error)
  }
}

export function storeEntries(history: AccountHistory, entries: HistoryEntry[]): void {
  if (isNamespaceRetired(history.namespace)) return
  history.entries = normalizeHistoryEntries(entries)
  const bridge = mainStore()
  if (!bridge || !history.isRead) {
    writeFallbackCopy(history)
    return
  }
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

/**
 * For a list in which only the entry with this timestamp is new or changed. Sending a long list whole would block this page and
 * the main process while a dictation waits to be pasted.
 */
export function storeChangedEntry(history: AccountHistory, entries: HistoryEntry[], timestamp: number): void {
  if (isNamespaceRetired(history.namespace)) return
  history.entries = normalizeHistoryEntries(entries)
  const entry = history.entries.findLast((each) => each.timestamp === timestamp)
  const bridge = mainStore()
  const storeAll = () => storeEntries(history, history.entries)
  if (!bridge || !history.isStored || !entry) {
    storeAll()
    return
  }
  bridge.setTranscriptionHistoryEntry(history.namespace, entry).then(({ success }) => success || storeAll(), storeAll)
}

export function clearEntries(history: AccountHistory): void {
  history.entries = []
  history.isStored = false
  history.isRestoring = false
  removeFallbackCopy(history)
  mainStore()
    ?.clearTranscriptionHistory(history.namespace)
    .catch((error) => console.error('HistorySettings: Failed to clear secure history', error))
}

/** Sends the main process the entries that an earlier run could not store. */
export function storeFallbackCopy(history: AccountHistory): void {
  const copy = storageGetOwnJSON(FALLBACK_KEY)
  if (Array.isArray(copy) && copy.length) storeEntries(history, history.entries)
  else if (copy !== null) removeFallbackCopy(history)
}

/** Returns whether entries were restored, or undefined when the history was cleared or the account changed meanwhile. */
export async function restoreFromDataFile(history: AccountHistory): Promise<boolean | undefined> {
  if (!mainStore() || !getEnablePersistentStorage()) return undefined

  history.isRestoring = true
  const isCurrent = () => history.isRestoring && history === current
  let hasRestored = false
  try {
    const snapshot = await readCurrentDataFile(history.namespace)
    if (isCurrent()) hasRestored = addMissingEntries(history, snapshot)
  } catch (error) {
    console.warn('HistorySettings: Failed to restore history from persistent snapshot', error)
  }
  if (!isCurrent()) return undefined
  history.isRestoring = false
  return hasRestored
}

function addMissingEntries(history: AccountHistory, snapshot: unknown): boolean {
  const { transcriptionHistory } = (snapshot ?? {}) as { transcriptionHistory?: unknown }
  const { entries } = historyToChange(history.namespace)
  const missing = missingEntries(entries, transcriptionHistory)
  if (!missing.length) return false

  storeEntries(history, [...missing, ...entries])
  console.log('[HistoryRetention] Restored history entries from persistent snapshot', {
    namespace: history.namespace,
    restoredCount: history.entries.length,
  })
  return true
}

/** The entries of `saved` that `entries` lacks. */
export function missingEntries(entries: HistoryEntry[], saved: unknown): HistoryEntry[] {
  const known = new Set(entries.map(({ timestamp }) => timestamp))
  return normalizeHistoryEntries(saved).filter(({ timestamp }) => !known.has(timestamp))
}

/** The recordings used by other accounts' fallback copies, which the main process does not know about. */
export const recordingsInFallbackCopies = (exceptNamespace: string): number[] =>
  namespacesWith(FALLBACK_KEY)
    .filter((namespace) => namespace !== exceptNamespace)
    .flatMap((namespace) => normalizeHistoryEntries(storageGetOwnJSON(FALLBACK_KEY, null, namespace)))
    .flatMap(({ audioTimestamp }) => audioTimestamp ?? [])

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

/** The timestamp of the entry that was added last in the signed-in account. */
export const readLastDictation = (): number | null => storageGetOwnJSON(LAST_DICTATION_KEY) as number | null

export function saveLastDictation({ namespace }: AccountHistory, timestamp: number): void {
  if (isNamespaceRetired(namespace)) return
  try {
    window.localStorage.setItem(inNamespace(namespace, LAST_DICTATION_KEY), String(timestamp))
  } catch (error) {
    console.warn('HistorySettings: The last dictation cannot be noted', error)
  }
}
