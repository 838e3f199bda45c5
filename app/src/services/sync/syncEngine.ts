/**
 * One sync: pull what other devices wrote, then push what changed here. The server accepts a write only at the next version of
 * its record. A device that is refused pulls the other value and keeps it, so the server's value always wins.
 *
 * A run reads and writes the whole state. The caller starts one at a time.
 */
import { errorMessage } from '../../shared/errors'
import { decryptRecord, encryptRecord, recordIdFor, type SyncKeys } from '../../shared/sync/syncCrypto'
import {
  LIST_CATEGORIES,
  type ListCategory,
  naturalKeyOf,
  payloadFingerprint,
  type SyncCategory,
  type SyncEntries,
  type SyncPayload,
  sanitizePayload,
} from '../../shared/sync/syncPayloads'
import type { SyncApi, SyncPutItem, SyncPutResult, SyncRecord } from './syncApi'
import { SyncError } from './syncError'
import {
  forgetOldHistory,
  liveRecords,
  loadState,
  noteRecord,
  prepareListResync,
  type SyncState,
  type SyncStateEntry,
  type SyncStateStore,
} from './syncState'

const PULL_PAGE_SIZE = 500
const PUSH_BATCH_SIZE = 200

/** The device's data. Checking, reading and writing are synchronous, so that no edit of the user comes between them. */
export interface SyncLocal {
  /** The list was never stored, or cannot be read. A list that the user emptied is not missing. */
  isMissing(category: ListCategory): boolean
  read(category: SyncCategory): SyncEntries
  apply(category: SyncCategory, upserts: SyncPayload[], deletedKeys: string[]): void
  /** Settles when all that was applied would survive a restart. */
  flush(): Promise<void>
}

export interface SyncRunStats {
  /** Rows received, known ones included. */
  pulled: number
  applied: number
  pushed: number
  /** Refused writes that the second attempt did not settle. */
  conflicts: number
  undecryptable: number
}

export interface SyncRunOptions {
  userId: string
  keys: SyncKeys
  api: SyncApi
  local: SyncLocal
  stateStore: SyncStateStore
  /** All lists, with or without history. */
  categories: readonly SyncCategory[]
}

interface Run extends SyncRunOptions {
  state: SyncState
  stats: SyncRunStats
}

export async function runSync(options: SyncRunOptions): Promise<SyncRunStats> {
  const stats = { pulled: 0, applied: 0, pushed: 0, conflicts: 0, undecryptable: 0 }
  const run: Run = { ...options, state: loadState(options.stateStore), stats }

  const row = await run.api.fetchKeyRow()
  if (!row) throw new SyncError('NOT_ENABLED', 'Sync was turned off for this account')
  if (run.state.wrappedKey && run.state.wrappedKey !== row.wrapped_dk) {
    throw new SyncError('KEY_CHANGED', 'Sync was reset from another device')
  }
  run.state.wrappedKey = row.wrapped_dk

  await pullAndPush(run)
  if (stats.conflicts) await pullAndPush(run)
  forgetOldHistory(run.state)
  run.stateStore.save(run.state)
  return stats
}

async function pullAndPush(run: Run): Promise<void> {
  do await pull(run)
  while (noticeLostLists(run))
  await push(run, collectWrites(run))
}

/** A lost list would read as one whose entries were all deleted. Returns whether the server must be read again. */
export function noticeLostLists(run: Pick<Run, 'local' | 'state' | 'stateStore'>): boolean {
  const lost = LIST_CATEGORIES.filter((list) => run.local.isMissing(list) && liveRecords(run.state, list).length)
  for (const category of lost) {
    console.warn('[Sync] A local list is missing; reading it again from the server', { category })
    run.state = prepareListResync(run.state, category)
    run.stateStore.save(run.state)
  }
  return lost.length > 0
}

async function pull(run: Run): Promise<void> {
  for (;;) {
    const rows = await run.api.pullSince(run.state.lastSeq, PULL_PAGE_SIZE)
    run.stats.pulled += rows.length
    if (!rows.length) return
    // Applying this page would store a part of a lost list, and the rest would look deleted.
    if (noticeLostLists(run)) continue

    for (const category of new Set(rows.map((row) => row.category))) {
      const ofCategory = rows.filter((row) => row.category === category)
      takeRows(run, category, ofCategory)
    }
    const before = run.state.lastSeq
    run.state.lastSeq = Math.max(before, ...rows.map(({ seq }) => Number(seq) || 0))
    await run.local.flush()
    run.stateStore.save(run.state)
    // A server that repeats a page would keep the run going for ever.
    if (rows.length < PULL_PAGE_SIZE || run.state.lastSeq === before) return
  }
}

function takeRows(run: Run, category: SyncCategory, rows: SyncRecord[]): void {
  const { records, pendingHistoryDeletes } = run.state
  const upserts: { key: string; payload: SyncPayload; entry: SyncStateEntry }[] = []
  const deletedKeys: string[] = []

  for (const row of rows) {
    const known = records[row.record_id]
    // This is how the device's own writes come back.
    if (known && known.v >= row.version) continue
    if (row.deleted) {
      if (known?.k) deletedKeys.push(known.k)
      noteRecord(run.state, row.record_id, { c: category, k: known?.k ?? null, v: row.version, f: null })
      continue
    }
    const payload = openRow(run, row)
    if (!payload) continue
    const key = naturalKeyOf(category, payload)
    const entry = { c: category, k: key, v: row.version, f: payloadFingerprint(payload) }
    noteRecord(run.state, row.record_id, entry)
    // Only an edit undoes a waiting deletion. The same text again, after a lost answer or a resync, does not.
    const isEdit = known?.f && known.f !== entry.f
    if (category === 'history' && !isEdit && pendingHistoryDeletes.includes(key)) continue
    upserts.push({ key, payload, entry })
  }

  if (!run.categories.includes(category) || !(upserts.length || deletedKeys.length)) return
  const payloads = upserts.map(({ payload }) => payload)
  run.local.apply(category, payloads, deletedKeys)
  run.stats.applied += upserts.length + deletedKeys.length
  if (category === 'history') return

  // Ask memory drops what does not fit. That must not travel back as a deletion.
  const kept = run.local.isMissing(category) ? undefined : run.local.read(category)
  for (const { key, entry } of upserts) if (!kept?.has(key)) entry.f = null
}

function openRow({ keys, userId, stats }: Run, row: SyncRecord): SyncPayload | null {
  const { category, record_id: recordId, version } = row
  try {
    const raw = decryptRecord(keys.encKey, { userId, category, recordId, version }, row.ciphertext ?? '')
    return sanitizePayload(category, raw)
  } catch (error) {
    stats.undecryptable++
    console.warn('[Sync] Skipping undecryptable record', { category, recordId, reason: errorMessage(error) })
    return null
  }
}

interface Write {
  item: SyncPutItem
  /** What the state knows once the server has accepted the item. */
  entry: SyncStateEntry
}

function collectWrites(run: Run): Write[] {
  const { state, keys } = run
  return run.categories.flatMap((category) => {
    const entries = run.local.read(category)
    const writes: Write[] = []
    for (const [key, payload] of entries) {
      const known = state.records[recordIdFor(keys.idKey, category, key)]
      if (known?.f !== payloadFingerprint(payload)) writes.push(prepareWrite(run, category, key, payload))
    }
    const deletedByUser = new Set(state.pendingHistoryDeletes)
    for (const { key } of liveRecords(state, category)) {
      const isDeleted = !entries.has(key) && (category !== 'history' || deletedByUser.has(key))
      if (isDeleted) writes.push(prepareWrite(run, category, key, null))
    }
    return writes
  })
}

function prepareWrite(run: Run, category: SyncCategory, key: string, payload: SyncPayload | null): Write {
  const { state, keys, userId } = run
  const recordId = recordIdFor(keys.idKey, category, key)
  const version = (state.records[recordId]?.v ?? 0) + 1
  const ciphertext = payload && encryptRecord(keys.encKey, { userId, category, recordId, version }, payload)
  return {
    item: { category, record_id: recordId, version, deleted: !payload, ciphertext },
    entry: { c: category, k: key, v: version, f: payload && payloadFingerprint(payload) },
  }
}

async function push({ api, state, stateStore, stats, categories }: Run, writes: Write[]): Promise<void> {
  stats.conflicts = 0
  for (let start = 0; start < writes.length; start += PUSH_BATCH_SIZE) {
    const batch = writes.slice(start, start + PUSH_BATCH_SIZE)
    const items = batch.map(({ item }) => item)
    const results = resultsByRecord(await api.putRecords(items))
    const dropped = items.filter(({ record_id, version }) => version > 1 && results.get(record_id)?.version === 0)
    if (dropped.length) {
      for (const [id, result] of resultsByRecord(await api.putRecords(dropped.flatMap(fromFirstVersion)))) {
        results.set(id, result)
      }
    }
    for (const { item, entry } of batch) {
      const status = results.get(item.record_id)?.status
      if (status === 'ok') {
        noteRecord(state, item.record_id, entry)
        stats.pushed++
      } else if (status) stats.conflicts++
    }
    // After a later failure these writes would otherwise come back as news, and undo what the user has changed since.
    stateStore.save(state)
  }
  if (categories.includes('history')) state.pendingHistoryDeletes = []
}

/** Of several results for one record, the last one counts. */
const resultsByRecord = (results: SyncPutResult[]) => new Map(results.map((result) => [result.record_id, result]))

/**
 * The server keeps the newest 1,000 history records and accepts a dropped one only from its first version on. Other devices
 * ignore the versions that they know, and take the last.
 */
const fromFirstVersion = (item: SyncPutItem): SyncPutItem[] =>
  Array.from({ length: item.version }, (_, index) =>
    index + 1 === item.version ? item : { ...item, version: index + 1, deleted: true, ciphertext: null },
  )
