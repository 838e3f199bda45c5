/** What one device knows of the account's records on the server. */
import type { SyncCategory } from '../../shared/sync/syncPayloads'
import { textKeyedRecord } from '../../shared/textKeyedRecord'

/** Three times what the server keeps, since a device learns of writes only roughly in the server's order. */
export const REMEMBERED_HISTORY_RECORDS = 3000

/**
 * The server keeps only the 1,000 history records that were written last, and deletions count. More of them at once would push
 * each other out before the other devices had read them. The rest is room for new dictations.
 */
const DELETIONS_AT_ONCE = 900
/** Other devices read the first part meanwhile: each syncs when it is started or used. */
export const DELETIONS_PAUSE_MS = 15 * 60_000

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
  /** When this device sent or received the deletion. */
  t?: number
}

export interface SyncState {
  /** The highest seq pulled so far. */
  lastSeq: number
  /** By record id. */
  records: Record<string, SyncStateEntry>
  /** Ids of history entries that the user deleted, not yet sent. */
  pendingHistoryDeletes: string[]
  /** The next complete pull takes the rows of these again, though it knows their versions. */
  retaking: SyncCategory[]
  /** The last writes, by record id, until their category is pulled. After a lost answer they come back like those of others. */
  lastSent: Record<string, SyncStateEntry>
  /** Of the key row that this device joined. Another one means that sync was reset. */
  wrappedKey: string | null
}

export interface SyncStateStore {
  load(): unknown
  /** Null removes the state. */
  save(state: SyncState | null): void
}

const emptySyncState = (): SyncState => normalizeState(null)

function normalizeState(stored: unknown): SyncState {
  const { lastSeq, records, pendingHistoryDeletes, retaking, lastSent, wrappedKey } = textKeyedRecord<unknown>(stored)
  return {
    lastSeq: Number(lastSeq) || 0,
    records: textKeyedRecord(records),
    pendingHistoryDeletes: Array.isArray(pendingHistoryDeletes) ? pendingHistoryDeletes : [],
    retaking: Array.isArray(retaking) ? retaking : [],
    lastSent: textKeyedRecord(lastSent),
    wrappedKey: typeof wrappedKey === 'string' ? wrappedKey : null,
  }
}

export const loadState = (store: SyncStateStore): SyncState => normalizeState(store.load())

/** Keeps `records` in the order of their last writes. */
export function noteRecord(state: SyncState, recordId: string, entry: SyncStateEntry): void {
  delete state.records[recordId]
  state.records[recordId] = entry
  if (entry.c === 'history' && !entry.f) forgetPendingDelete(state, entry.k)
}

export function forgetPendingDelete(state: SyncState, id: string | null): void {
  state.pendingHistoryDeletes = state.pendingHistoryDeletes.filter((pending) => pending !== id)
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

/** Also those that this device no longer shows, and those whose upload was not confirmed. */
export const knownHistoryIds = (state: SyncState): string[] =>
  liveRecords({ ...state, records: { ...state.records, ...state.lastSent } }, 'history').map(({ key }) => key)

/** The next run with history sends them. */
export function noteHistoryDeleted(store: SyncStateStore, ids: string[]): void {
  const state = loadState(store)
  const pendingHistoryDeletes = [...new Set([...state.pendingHistoryDeletes, ...ids.filter(Boolean)])]
  store.save({ ...state, pendingHistoryDeletes })
}

/** How many history deletions may be sent now. */
export function roomForDeletions({ records }: SyncState): number {
  const now = Date.now()
  // The clock may have been set back since.
  const isRecent = ({ c, t }: SyncStateEntry) => c === 'history' && t && Math.abs(now - t) < DELETIONS_PAUSE_MS
  return Math.max(0, DELETIONS_AT_ONCE - Object.values(records).filter(isRecent).length)
}

/** After this the next pull also brings what came while history sync was off, and what was cleared on this device only. */
export const prepareHistoryResync = (state: SyncState): SyncState => prepareResync(state, 'history')

/** The next pull brings a lost list back, and until then none of its entries counts as deleted. */
export function prepareListResync(state: SyncState, category: SyncCategory): SyncState {
  const records = Object.entries(state.records).map(([recordId, entry]) => [
    recordId,
    entry.c === category ? { ...entry, f: null } : entry,
  ])
  return prepareResync({ ...state, records: textKeyedRecord(Object.fromEntries(records)) }, category)
}

const prepareResync = (state: SyncState, category: SyncCategory): SyncState => ({
  ...state,
  lastSeq: 0,
  retaking: [...new Set([...state.retaking, category])],
})

/** The state of a device that joins with this key. One that had joined before goes on from what it has kept. */
export const joinedState = (before: SyncState, wrappedKey: string): SyncState =>
  before.wrappedKey === wrappedKey ? keptState(before) : { ...emptySyncState(), wrappedKey }

/**
 * What a device keeps while sync is off: nothing but ids, versions and fingerprints of the history. The server has dropped the older
 * records, and without their versions this device could never delete them elsewhere after it joins again.
 */
export const keptState = (before: SyncState): SyncState =>
  prepareHistoryResync({ ...before, records: ofHistory(before.records), lastSent: ofHistory(before.lastSent) })

const ofHistory = (records: Record<string, SyncStateEntry>) =>
  Object.fromEntries(Object.entries(records).filter(([, { c }]) => c === 'history'))
