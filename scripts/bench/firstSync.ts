/*
 * Times how long a history takes to get from one device to a second, empty one, and compares 1,000
 * entries with 100. Both devices use the same account, connection and key store, but each has its
 * own history and sync state. One set of servers serves all rounds, and every measurement creates
 * a new account.
 */
import { randomUUID } from 'node:crypto'
import { applyHistory, historyToEntries } from '../../app/src/services/sync/desktopCanonical'
import { runSync, type SyncLocal } from '../../app/src/services/sync/syncEngine'
import { enableSync, loadSyncKeys } from '../../app/src/services/sync/syncSetup'
import type { SyncStateStore } from '../../app/src/services/sync/syncState'
import type { HistoryEntry } from '../../app/src/shared/historyEntry'
import { SYNC_CATEGORIES } from '../../app/src/shared/sync/syncPayloads'
import { createAccount } from '../../app/testing/accounts'
import { connectSyncApi, createMemoryKeyStore, createMemoryStateStore } from '../../app/testing/syncApi'
import { type Servers, startServers } from '../../servers/start'
import { LIMIT, repeatWords } from './growth'
import { againstLimit } from './limit'

const ROUNDS = 5
/**
 * The sentence has 12 words, so 60 words repeat it five times.
 */
const TEXT = repeatWords('The first version works fine, and we can show it on Monday.', 60)

/** Like the application, it serialises all of its state and history on each save. */
function createDevice(entries: HistoryEntry[]): { local: SyncLocal; stateStore: SyncStateStore } {
  let history = JSON.stringify(entries)
  return {
    local: {
      isMissing: () => false,
      // Only the history has content. The other categories are empty, so the number of applied
      // changes can be compared to the number of entries.
      read: (category) => (category === 'history' ? historyToEntries(JSON.parse(history)) : new Map()),
      apply(_category, ...changes) {
        history = JSON.stringify(applyHistory(JSON.parse(history), ...changes))
      },
      flush: async () => {},
    },
    stateStore: createMemoryStateStore(),
  }
}

/** Syncs a new account's history from one device to another through the real backend. */
async function timeFirstSync(servers: Servers, count: number): Promise<number> {
  // A random address keeps the entries of earlier measurements out of this one.
  const account = await createAccount(servers, `${randomUUID()}@example.com`)
  const shared = { ...(await connectSyncApi(servers, account)), userId: account.id, keyStore: createMemoryKeyStore() }
  // All texts are the same, so the timestamps, counted from 1, are what distinguishes the entries.
  const first = createDevice(Array.from({ length: count }, (_, index) => ({ timestamp: index + 1, text: TEXT })))
  await enableSync({ ...shared, ...first })
  const keys = await loadSyncKeys(shared.keyStore)
  if (!keys) throw new Error('Sync was not turned on')

  // Creating the account and turning on sync are not part of the measured time.
  const start = performance.now()
  await runSync({ ...shared, ...first, keys, categories: SYNC_CATEGORIES })
  const { applied } = await runSync({ ...shared, ...createDevice([]), keys, categories: SYNC_CATEGORIES })
  // An incomplete sync would otherwise pass as a fast one.
  if (applied !== count) throw new Error(`${applied} of ${count} entries arrived`)
  return performance.now() - start
}

export async function measureFirstSync(): Promise<string> {
  const servers = await startServers()
  // Infinity lets the first measurement replace it in Math.min.
  let [short, long] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY]
  try {
    // Measure both in every round and keep the best of each, so that machine load affects them equally.
    for (let round = 0; round < ROUNDS; round++) {
      short = Math.min(short, await timeFirstSync(servers, 100))
      long = Math.min(long, await timeFirstSync(servers, 1000))
    }
  } finally {
    // The servers are stopped even if a round throws.
    await servers.stop()
  }
  const ratio = long / short
  return `First sync of 1,000 history entries: ${long.toFixed(0)} ms, ${ratio.toFixed(1)} times as long as of 100, ${againstLimit(ratio, LIMIT)}`
}
