/** Whether the account syncs on this device. Only `desktopSync` changes these. */
import { onOff, setting } from '../settings/setting'
import { storageGetOwnJSON } from '../settings/storageNamespace'

const SYNC_KEY = 'e2ee_sync_enabled'

const accountSwitch = (key: string) =>
  setting<boolean>({ key, scope: 'account', stored: 'json', fallback: false, ...onOff })

export const syncSwitch = accountSwitch(SYNC_KEY)
export const historySwitch = accountSwitch('e2ee_sync_history_enabled')
/** History was switched on, and no run has read the server's history again yet. */
export const historyResyncDue = accountSwitch('e2ee_sync_history_resync_due')

export const isSyncEnabled = syncSwitch.get
export const isSyncEnabledFor = (namespace: string): boolean => storageGetOwnJSON(SYNC_KEY, false, namespace) === true
export const isHistorySyncEnabled = historySwitch.get
export const isHistorySyncActive = (): boolean => isSyncEnabled() && isHistorySyncEnabled()
