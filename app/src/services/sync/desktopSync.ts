/**
 * The actions of encrypted sync and its status, for the main window. Actions run one after the other, because each rewrites the
 * whole sync state. Each belongs to the account that was in use when it was asked for.
 */
import { errorCode } from '../../shared/errors'
import { LIST_CATEGORIES, SYNC_CATEGORIES } from '../../shared/sync/syncPayloads'
import type { SyncStatus } from '../../shared/sync/syncStatus'
import { createTurns } from '../../utils/inTurn'
import { getStorageNamespace } from '../settings/storageNamespace'
import { raise, type WindowEvents } from '../windowEvents'
import { assertNamespace, createDeletionStore, createKeyStore, createStateStore, openAccount } from './syncAccount'
import { noticeLostLists, runSync, type SyncRunStats } from './syncEngine'
import { createLocal } from './syncedData'
import { connectWithRecoveryKey, disableSync, enableSync, loadSyncKeys } from './syncSetup'
import { knownHistoryIds, loadState, noteHistoryDeleted, prepareHistoryResync } from './syncState'
import {
  historyResyncDue,
  historySwitch,
  isHistorySyncEnabled,
  isSyncEnabled,
  isSyncEnabledFor,
  syncSwitch,
} from './syncSwitches'

const chain = createTurns()
let status: SyncStatus = { state: 'off', lastSyncedAt: null, error: null }
let currentRun: AbortController | undefined

export const getSyncStatus = (): SyncStatus => status

/** The status belongs to the active account: a late result for another one is dropped. */
function report(namespace: string, changes: Partial<SyncStatus>): void {
  if (namespace !== getStorageNamespace()) return
  status = { ...status, ...changes }
  raise('e2ee-sync-status', status)
}

function enqueue<Result>(action: (namespace: string) => Promise<Result>): Promise<Result> {
  const namespace = getStorageNamespace()
  return chain.inTurn(() => action(namespace))
}

/** Never fails: the outcome is reported in the status. */
export const syncNow = (): Promise<SyncRunStats | null> =>
  enqueue(async (namespace) => {
    if (namespace !== getStorageNamespace()) return null
    currentRun = new AbortController()
    const { signal } = currentRun
    try {
      return await syncOnce(namespace, signal)
    } catch (error) {
      if (signal.aborted) return null
      const code = errorCode(error) ?? 'SYNC_FAILED'
      console.warn('[Sync] Sync failed', error)
      report(namespace, { state: 'error', error: code })
      return null
    }
  })

async function syncOnce(namespace: string, signal: AbortSignal): Promise<SyncRunStats | null> {
  if (!isSyncEnabled()) {
    // Keeps the reason why sync turned itself off.
    if (status.state !== 'off') report(namespace, { state: 'off', error: null })
    return null
  }
  const local = createLocal(namespace)
  const stateStore = createStateStore(namespace)
  // Before anything that needs a session or a network: the user's next entry would hide that a list was lost.
  noticeLostLists({ local, stateStore, state: loadState(stateStore) })

  const device = await openAccount(namespace, signal)
  const keys = await loadSyncKeys(device.keyStore)
  if (!keys) {
    report(namespace, { state: 'needs-recovery-key', error: null })
    return null
  }

  report(namespace, { state: 'syncing', error: null })
  if (historyResyncDue.get()) {
    stateStore.save(prepareHistoryResync(loadState(stateStore)))
    historyResyncDue.clear()
  }
  const categories = isHistorySyncEnabled() ? SYNC_CATEGORIES : LIST_CATEGORIES
  try {
    const stats = await runSync({ ...device, keys, categories, local })
    report(namespace, { state: 'idle', lastSyncedAt: Date.now(), error: null })
    return stats
  } catch (error) {
    const code = errorCode(error)
    if (code !== 'NOT_ENABLED' && code !== 'KEY_CHANGED') throw error
    await turnOffLocally(namespace, code)
    return null
  }
}

async function turnOffLocally(namespace: string, reason: string | null): Promise<void> {
  if (namespace === getStorageNamespace()) {
    syncSwitch.clear()
    createStateStore(namespace).save(null)
    report(namespace, { state: 'off', lastSyncedAt: null, error: reason })
  }
  try {
    await createKeyStore(namespace).clear()
  } catch (error) {
    console.warn('[Sync] Failed to clear sync key', error)
  }
}

function switchOn(namespace: string, includeHistory: boolean): void {
  assertNamespace(namespace)
  historySwitch.save(includeHistory)
  syncSwitch.save(true)
}

/** Starts no sync: the caller does, once the user has saved the recovery key. */
export const turnOnSync = ({ includeHistory }: { includeHistory: boolean }) =>
  enqueue(async (namespace) => {
    const { recoveryKey } = await enableSync(await openAccount(namespace))
    switchOn(namespace, includeHistory)
    return { recoveryKey }
  })

export const connectThisDevice = ({ recoveryKey, includeHistory }: { recoveryKey: string; includeHistory: boolean }) =>
  enqueue(async (namespace) => {
    await connectWithRecoveryKey({ ...(await openAccount(namespace)), recoveryKey })
    switchOn(namespace, includeHistory)
  })

export const fetchAccountSyncExists = (): Promise<boolean> =>
  enqueue(async (namespace) => Boolean(await (await openAccount(namespace)).api.fetchKeyRow()))

export const turnOffSync = ({ deleteServerData }: { deleteServerData: boolean }) =>
  enqueue(async (namespace) => {
    await disableSync({ ...(await openAccount(namespace)), deleteServerData })
    assertNamespace(namespace)
    syncSwitch.clear()
    report(namespace, { state: 'off', lastSyncedAt: null, error: null })
  })

/**
 * Wait for this before the account's data is wiped: a run under way would send the emptied lists as deletions. It needs neither
 * a session nor a network, removes the key, and deletes nothing on the server.
 */
export function stopSyncOnThisDevice(): Promise<void> {
  // Removed, because a full window storage would refuse a save.
  syncSwitch.clear()
  currentRun?.abort()
  return enqueue((namespace) => turnOffLocally(namespace, null))
}

export function setHistorySyncEnabled(isOn: boolean): Promise<SyncRunStats | null> {
  if (isOn && !isHistorySyncEnabled()) historyResyncDue.save(true)
  historySwitch.save(isOn)
  return syncNow()
}

export function queueHistoryDeletion(deletion: WindowEvents['transcription-history-deleted']): void {
  enqueue(async (namespace) => {
    if (!isSyncEnabledFor(namespace)) return
    const store = createDeletionStore(namespace)
    noteHistoryDeleted(store, 'all' in deletion ? knownHistoryIds(loadState(store)) : deletion.syncIds)
  }).catch((error) => console.warn('[Sync] Failed to note history deletion', error))
}

/** The run of the previous account ends at once, so that it does not hold up the new account's. */
export function followAccountChange(namespace: string): void {
  currentRun?.abort()
  report(namespace, { state: isSyncEnabled() ? 'idle' : 'off', lastSyncedAt: null, error: null })
  void syncNow()
}
