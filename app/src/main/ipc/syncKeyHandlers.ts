import path from 'node:path'
import { app, safeStorage } from 'electron'
import { answer } from '../messaging/channels'
import { createJsonStore } from '../storage/jsonStore'
import { clearSyncKey, readSyncKey, writeSyncKey } from '../storage/syncKeyStore'

/** The keys have a file of their own, so that no backup of the settings contains them. */
export function setupSyncKeyHandlers(): void {
  const store = createJsonStore(() => path.join(app.getPath('userData'), 'e2ee-sync.json'))

  answer('sync-key:get', (_event, accountId) => readSyncKey(store, safeStorage, accountId))
  answer('sync-key:set', (_event, accountId, dataKey) => ({
    success: writeSyncKey(store, safeStorage, accountId, dataKey),
  }))
  answer('sync-key:clear', (_event, accountId) => {
    clearSyncKey(store, accountId)
    return { success: true }
  })
}
