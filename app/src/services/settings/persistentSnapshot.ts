/**
 * Writes the account's data file and knows whether the file or the window storage is newer. The file is older while writes fail or are
 * turned off. The window storage is older after a power cut, because Chromium writes it late. Both therefore hold the number of the
 * last change that they have seen. Only the main window writes.
 */
import type { AppDataSnapshot } from '../../shared/appData'
import { raise } from '../windowEvents'
import { readDurableValues, writeDurableValues } from './durableValues'
import { getEnablePersistentStorage } from './persistentStorageSettings'
import { getStorageNamespace, inNamespace, isNamespaceRetired, storageClearNamespace } from './storageNamespace'

const COUNT_KEY = 'data_changes'
/** Earlier versions kept 1 here while the file was older, and otherwise 0. */
const EARLIER_KEY = 'data_file_behind'
/** The count of the file, kept with the durable values so that a start need not read the whole file. */
const FILED_COUNT_KEY = 'data_file_changes'
/** The count at the account's last wipe: what has seen fewer changes is older and must not come back. */
const WIPED_KEY = 'wiped'

export interface DataFileContent {
  data: AppDataSnapshot
  /** Whether the window storage has lost changes that the file holds. */
  isNewer: boolean
}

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

/** Null until the main window has looked for the account's file. */
function changeCount(namespace: string): number | null {
  const { localStorage } = window
  const stored =
    localStorage.getItem(inNamespace(namespace, COUNT_KEY)) ?? localStorage.getItem(inNamespace(namespace, EARLIER_KEY))
  return stored === null ? null : Number(stored)
}

const filedCount = (namespace: string) => Number(readDurableValues()[inNamespace(namespace, FILED_COUNT_KEY)] ?? 0)

/** Whether data with this count was wiped since. */
export const isWiped = (namespace: string, count: unknown): boolean => Number(count ?? 0) < wipedCount(namespace)

const wipedCount = (namespace: string) => Number(readDurableValues()[inNamespace(namespace, WIPED_KEY)] ?? 0)

export const isDataFileBehind = (namespace: string): boolean => Number(changeCount(namespace)) > filedCount(namespace)

/** False while the main window may still be restoring the active account from its file. */
export const hasSeenDataFile = (): boolean => changeCount(getStorageNamespace()) !== null

/** Null when the content is older than the window storage by the time it arrives. That of another computer has no count. */
export async function readCurrentDataFile(namespace: string): Promise<DataFileContent | null> {
  const writesBefore = writeCount
  const { changeCount: count, ...data } = (await window.desktopAPI.readPersistentData(namespace)) ?? {}
  if (writeCount !== writesBefore || isWiped(namespace, count)) return null
  const known = changeCount(namespace)
  // The only copy that is left.
  if (known === null) return { data, isNewer: false }
  // A higher count than this computer has noted is that of one that was set up from a copy of it.
  const isOwn = Number(count) <= filedCount(namespace)
  return isOwn && Number(count) >= known ? { data, isNewer: Number(count) > known } : null
}

function setChangeCount(namespace: string, count: number): void {
  if (isNamespaceRetired(namespace)) return
  try {
    window.localStorage.setItem(inNamespace(namespace, COUNT_KEY), String(count))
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
  if (namespace === firstRead?.namespace) return
  // The time, so that a computer that was set up from a copy of this one never reaches the same count by other changes.
  setChangeCount(namespace, Math.max(Number(changeCount(namespace)) + 1, Date.now()))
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
      await writeFile(gatherAll)
    } while (isPending)
  } catch (error) {
    console.warn('Failed to write persistent snapshot', error)
  } finally {
    run = undefined
  }
}

async function writeFile(gatherAll: () => AppDataSnapshot): Promise<void> {
  // Gathering is synchronous, so the account cannot change between these lines.
  const namespace = getStorageNamespace()
  const count = Number(changeCount(namespace))
  const countBefore = filedCount(namespace)
  const noteFiledCount = (filed: number) =>
    isNamespaceRetired(namespace) || writeDurableValues({ [inNamespace(namespace, FILED_COUNT_KEY)]: String(filed) })
  writeCount++
  // Noted first, or a power cut between the two could hide the newer file.
  noteFiledCount(count)
  let isWritten = false
  try {
    const snapshot = { ...gatherAll(), changeCount: count }
    // A wipe forgets the count of the file, which may have stayed.
    const lastCount = Math.max(countBefore, wipedCount(namespace))
    const answer = await window.desktopAPI.writePersistentData(snapshot, namespace, lastCount)
    isWritten = answer.success
    if (!answer.success) console.warn('Failed to write persistent snapshot', answer.error)
  } finally {
    if (!isWritten) noteFiledCount(countBefore)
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
 * Call at start-up and after each account switch. Completes a write that an earlier run left pending. If the window storage is older
 * than the account's file, new or lost, `restore` runs first, or the next write would overwrite the file with old data or defaults.
 */
export function openDataFile(restore: () => Promise<void>): void {
  const namespace = getStorageNamespace()
  cancelDelayedWrite()
  const known = changeCount(namespace)
  const filed = filedCount(namespace)
  if (isDataFileBehind(namespace)) void persistSnapshotNow()
  if (known !== null && known >= filed) return

  const requestsBefore = requestCount
  const done = restore().finally(() => {
    if (firstRead?.done !== done) return
    firstRead = undefined
    if (namespace !== getStorageNamespace()) return
    const count = Math.max(filed, wipedCount(namespace)) + Number(requestCount !== requestsBefore)
    setChangeCount(namespace, Math.max(count, Number(changeCount(namespace))))
  })
  firstRead = { namespace, done }
}

/**
 * For a wipe: clears the account's window storage and cancels pending writes. Neither an older window storage nor a file that cannot be
 * deleted brings the data back.
 */
export function abandonAccountData(namespace: string): void {
  const count = Math.max(Number(changeCount(namespace)), filedCount(namespace), wipedCount(namespace)) + 1
  writeDurableValues({
    [inNamespace(namespace, WIPED_KEY)]: String(count),
    [inNamespace(namespace, FILED_COUNT_KEY)]: null,
  })
  storageClearNamespace(namespace)
  requestCount++
  setChangeCount(namespace, count)
  if (namespace !== getStorageNamespace()) return
  cancelDelayedWrite()
  isPending = false
}

/** For the main window, before it reads any setting: repeats the wipes that Chromium had not written before a power cut. */
export function repeatLostWipes(): void {
  const marks = Object.entries(readDurableValues()).filter(([key]) => key.endsWith(inNamespace('', WIPED_KEY)))
  for (const [mark, wiped] of marks) {
    const namespace = mark.slice(0, -inNamespace('', WIPED_KEY).length)
    const count = changeCount(namespace)
    // The account was deleted, and Chromium has written that.
    if (count === null) writeDurableValues({ [mark]: null })
    else if (count < Number(wiped)) {
      storageClearNamespace(namespace)
      if (namespace === getStorageNamespace()) setChangeCount(namespace, Number(wiped))
    }
  }
}
