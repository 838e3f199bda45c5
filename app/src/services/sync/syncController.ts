/** Decides when encrypted sync runs by itself. */
import { startAge } from '../../utils/startAge'
import { getStorageNamespace } from '../settings/storageNamespace'
import { on } from '../windowEvents'
import { followAccountChange, getSyncStatus, queueHistoryDeletion, syncNow } from './desktopSync'
import { createStateStore } from './syncAccount'
import { isApplyingRemoteChanges } from './syncedData'
import { loadState } from './syncState'
import { isHistorySyncActive, isSyncEnabled } from './syncSwitches'

export const LOCAL_CHANGE_DELAY_MS = 3000
export const FOCUS_MIN_INTERVAL_MS = 60_000
/** How often deletions that wait are tried again in a window that nobody uses. */
export const BACKGROUND_INTERVAL_MS = 5 * 60_000

let started = false
let localChangeTimer: number | undefined
let sinceFocusSync = startAge(0)

/** Called whenever the main window takes up an account or its session. It listens for as long as the window lives. */
export function startSyncController(): void {
  if (started) {
    // The window worked without a session, and may have one now.
    if (getSyncStatus().error === 'NOT_SIGNED_IN') void syncNow()
    return
  }
  started = true
  on(['local-data-saved', 'vudedir:ask-memory-updated', 'transcription-history-updated'], scheduleLocalChangeSync)
  on('transcription-history-deleted', (deletion) => {
    if (!isHistorySyncActive()) return
    queueHistoryDeletion(deletion)
    scheduleLocalChangeSync()
  })
  on('storage-namespace-changed', (namespace) => {
    clearTimeout(localChangeTimer)
    followAccountChange(namespace)
  })
  window.addEventListener('focus', handleFocus)
  window.addEventListener('online', handleFocus)
  window.setInterval(() => isDeletionWaiting() && syncNow(), BACKGROUND_INTERVAL_MS)
  if (isSyncEnabled()) void syncNow()
}

/** Many at once go out in parts, with a pause between them. */
const isDeletionWaiting = () =>
  isHistorySyncActive() && loadState(createStateStore(getStorageNamespace())).pendingHistoryDeletes.length > 0

function scheduleLocalChangeSync(): void {
  if (isApplyingRemoteChanges() || !isSyncEnabled()) return
  clearTimeout(localChangeTimer)
  localChangeTimer = window.setTimeout(syncNow, LOCAL_CHANGE_DELAY_MS)
}

function handleFocus(): void {
  if (!isSyncEnabled() || sinceFocusSync() < FOCUS_MIN_INTERVAL_MS) return
  sinceFocusSync = startAge()
  void syncNow()
}
