/**
 * Writes the account's data file and tracks whether it is older than the window storage. That flag survives restarts,
 * because restoring a stale file would bring back old data. Only the main window writes.
 */
import type { AppDataSnapshot } from '../../shared/appData'
import { raise } from '../windowEvents'
import { getEnablePersistentStorage } from './persistentStorageSettings'
import { getStorageNamespace, inNamespace, isNamespaceRetired } from './storageNamespace'

const BEHIND_KEY = 'data_file_behind'

/** Injected to avoid an import cycle: the modules it reads from import this one. */
let gather: (() => AppDataSnapshot) | undefined
let run: Promise<void> | undefined
let isPending = false
let delayed: number | undefined
let requestCount = 0
let writeCount = 0
let isMuted = false
let firstRead: { namespace: string; done: Promise<void> } | undefined
let historyRestore: Promise<unknown> | undefined

export function startSnapshotWriter(gatherAll: () => AppDataSnapshot): void {
  gather = gatherAll
}

const readBehindFlag = (namespace: string) => window.localStorage.getItem(inNamespace(namespace, BEHIND_KEY))

export const isDataFileBehind = (namespace: string): boolean => readBehindFlag(namespace) === '1'

/** False while the main window may still be restoring the active account from its file. */
export const hasSeenDataFile = (): boolean => readBehindFlag(getStorageNamespace()) !== null

/** Null when the content is older than the window storage by the time it arrives. */
export async function readCurrentDataFile(namespace: string): Promise<AppDataSnapshot | null> {
  const writesBefore = writeCount
  const data = await window.desktopAPI.readPersistentData(namespace)
  return isDataFileBehind(namespace) || writeCount !== writesBefore ? null : data
}

function setBehind(namespace: string, isBehind: boolean): void {
  if (isNamespaceRetired(namespace)) return
  try {
    window.localStorage.setItem(inNamespace(namespace, BEHIND_KEY), isBehind ? '1' : '0')
  } catch (error) {
    console.warn('Failed to note the state of the data file', error)
  }
}

/**
 * For a change that can wait for the next write, or else for the next start. A dictation does: the file holds the whole history, and
 * writing it would hold up the next dictation.
 */
export function noteSnapshotChange(): void {
  if (!isMuted) noteRequest()
}

/** Also called while writing is off, because the file on disk still becomes stale. */
function noteRequest(): void {
  if (!gather) return
  requestCount++
  const namespace = getStorageNamespace()
  if (namespace !== firstRead?.namespace) setBehind(namespace, true)
}

function cancelDelayedWrite(): void {
  clearTimeout(delayed)
  delayed = undefined
}

/** Resolves once the file holds everything that was saved before the call, or the write has failed. Never rejects. */
export function persistSnapshotNow(): Promise<void> {
  if (isMuted) return Promise.resolve()
  cancelDelayedWrite()
  noteRequest()
  raise('local-data-saved')
  if (!gather || !getEnablePersistentStorage()) return Promise.resolve()
  isPending = true
  run ??= writeWhilePending(gather)
  return run
}

/** For data that is saved in bursts: writes once, `delayMs` after the last call. */
export function persistSnapshotSoon(delayMs: number): void {
  if (isMuted) return
  noteRequest()
  if (!getEnablePersistentStorage()) return
  cancelDelayedWrite()
  delayed = window.setTimeout(persistSnapshotNow, delayMs)
}

/** Starts a delayed write immediately. Never rejects. */
export const waitForSnapshotWrite = async (): Promise<void> => (delayed === undefined ? run : persistSnapshotNow())

async function writeWhilePending(gatherAll: () => AppDataSnapshot): Promise<void> {
  try {
    do {
      await waitForFirstRead()
      if (!isPending || !getEnablePersistentStorage()) return
      isPending = false
      // Gathering is synchronous, so the account cannot change between these lines.
      const namespace = getStorageNamespace()
      const requestsBefore = requestCount
      writeCount++
      const answer = await window.desktopAPI.writePersistentData(gatherAll(), namespace)
      if (!answer.success) console.warn('Failed to write persistent snapshot', answer.error)
      else if (requestCount === requestsBefore) setBehind(namespace, false)
    } while (isPending)
  } catch (error) {
    console.warn('Failed to write persistent snapshot', error)
  } finally {
    run = undefined
  }
}

async function waitForFirstRead(): Promise<void> {
  while (firstRead) await firstRead.done
  await historyRestore
}

/** The file may hold the only copy of the history until this has ended. */
export function holdSnapshotWrites(restore: Promise<unknown>): void {
  historyRestore = restore
}

/** Runs synchronous work whose saves must not trigger a write. */
export function withoutSnapshotWrites<Result>(work: () => Result): Result {
  const wasMuted = isMuted
  isMuted = true
  try {
    return work()
  } finally {
    isMuted = wasMuted
  }
}

/**
 * Call at start-up and after each account switch. Completes a write that an earlier run left pending. If the window
 * storage has never seen the account's file, it is new or was lost: `restore` then runs first, or the next write would
 * overwrite the file with defaults.
 */
export function openDataFile(restore: () => Promise<void>): void {
  const namespace = getStorageNamespace()
  cancelDelayedWrite()
  if (isDataFileBehind(namespace)) void persistSnapshotNow()
  if (hasSeenDataFile()) return

  const requestsBefore = requestCount
  const done = restore().finally(() => {
    if (firstRead?.done !== done) return
    firstRead = undefined
    if (namespace === getStorageNamespace() && !hasSeenDataFile()) setBehind(namespace, requestCount !== requestsBefore)
  })
  firstRead = { namespace, done }
}

/** For a wipe: cancels pending writes, and ensures that a file that cannot be deleted is never restored. */
export function abandonDataFile(namespace: string): void {
  requestCount++
  setBehind(namespace, true)
  if (namespace !== getStorageNamespace()) return
  cancelDelayedWrite()
  isPending = false
}
