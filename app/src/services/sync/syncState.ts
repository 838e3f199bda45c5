/** What one device knows of the account's records on the server. */
import type { SyncCategory } from '../../shared/sync/syncPayloads'
import { textKeyedRecord } from '../../shared/textKeyedRecord'

/** Three times what the server keeps, since a device learns of writes only roughly in the server's order. */
export const REMEMBERED_HISTORY_RECORDS = 3000

/** The names are short because the window storage holds thousands of these. */
export interface SyncStateEntry {
  c: SyncCategory
  /** The natural key. Null when this device has only ever seen the record deleted. */
  k: string | null
  /** The version. */
  v: number
  /**
   * The fingerprint of the server's payload. Null when the record is deleted, or when this device does not hold it: in both
   * cases its absence here is no deletion.
   */
  f: string | null
}

export interface SyncState {
  /** The highest seq pulled so far. */
  lastSeq: number
  /** By record id. */
  records: Record<string, SyncStateEntry>
  /** Ids of history entries that the user deleted, not yet sent. */
  pendingHistoryDeletes: string[]
  /** Of the key row that this device joined. Another one means that sync was reset. */
  wrappedKey: string | null
}

export interface SyncStateStore {
  load(): unknown
  /** Null removes the state. */
  save(state: SyncState | null): void
}

export const emptySyncState = (): SyncState => normalizeState(null)

function normalizeState(stored: unknown): SyncState {
  const { lastSeq, records, pendingHistoryDeletes, wrappedKey } = textKeyedRecord<unknown>(stored)
  return {
    lastSeq: Number(lastSeq) || 0,
    records: textKeyedRecord(records),
    pendingHistoryDeletes: Array.isArray(pendingHistoryDeletes) ? pendingHistoryDeletes : [],
    wrappedKey: typeof wrappedKey === 'string' ? wrappedKey : null,
  }
}

export const loadState = (store: SyncStateStore): SyncState => normalizeState(store.load())

/** Keeps `records` in the order of their last writes. */
export function noteRecord({ records }: SyncState, recordId: string, entry: SyncStateEntry): void {
  delete records[recordId]
  records[recordId] = entry
}

/** Drops records that the server dropped long ago. With one for each dictation, the window storage would fill up. */
export function forgetOldHistory({ records }: SyncState): void {
  const historyIds = Object.keys(records).filter((recordId) => records[recordId]?.c === 'history')
  for (const recordId of historyIds.slice(0, -REMEMBERED_HISTORY_RECORDS)) delete records[recordId]
}

/** The records of a category that are not deleted. */
export const liveRecords = (state: SyncState, category: SyncCategory) =>
  Object.entries(state.records).flatMap(([recordId, { c, k, f }]) =>
    c === category && k && f ? [{ recordId, key: k }] : [],
  )

/** Also those that this device no longer shows. */
export const knownHistoryIds = (state: SyncState): string[] => liveRecords(state, 'history').map(({ key }) => key)

/** The next run with history sends them. */
export function noteHistoryDeleted(store: SyncStateStore, ids: string[]): void {
  const state = loadState(store)
  const pendingHistoryDeletes = [...new Set([...state.pendingHistoryDeletes, ...ids.filter(Boolean)])]
  store.save({ ...state, pendingHistoryDeletes })
}

/** While history sync was off, its rows were noted but not stored. After this the next pull takes them again. */
export const prepareHistoryResync = (state: SyncState): SyncState => prepareResync(state, 'history', { v: 0 })

/** The next pull brings a lost list back, and until then none of its entries counts as deleted. */
export const prepareListResync = (state: SyncState, category: SyncCategory): SyncState =>
  prepareResync(state, category, { v: 0, f: null })

function prepareResync(state: SyncState, category: SyncCategory, changes: Partial<SyncStateEntry>): SyncState {
  const records = Object.entries(state.records).map(([recordId, entry]) => [
    recordId,
    entry.c === category ? { ...entry, ...changes } : entry,
  ])
  return { ...state, lastSeq: 0, records: textKeyedRecord(Object.fromEntries(records)) }
}
