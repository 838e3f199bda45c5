/** Decides when encrypted sync runs by itself. */
import { startAge } from '../../utils/startAge'
import { on } from '../windowEvents'
import { followAccountChange, getSyncStatus, queueHistoryDeletion, syncNow } from './desktopSync'
import { isApplyingRemoteChanges } from './syncedData'
import { isHistorySyncActive, isSyncEnabled } from './syncSwitches'

export const LOCAL_CHANGE_DELAY_MS = 3000
export const FOCUS_MIN_INTERVAL_MS = 60_000
/** An open window that nobody uses must read deletions before the server drops them. */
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
  window.setInterval(() => isSyncEnabled() && syncNow(), BACKGROUND_INTERVAL_MS)
  if (isSyncEnabled()) void syncNow()
}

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
