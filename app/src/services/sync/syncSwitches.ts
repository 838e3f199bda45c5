/** Whether the account syncs on this device. Only `desktopSync` changes these. */
import { onOff, setting } from '../settings/setting'

const accountSwitch = (key: string) =>
  setting<boolean>({ key, scope: 'account', stored: 'json', fallback: false, ...onOff })

export const syncSwitch = accountSwitch('e2ee_sync_enabled')
export const historySwitch = accountSwitch('e2ee_sync_history_enabled')
/** History was switched on, and no run has read the server's history again yet. */
export const historyResyncDue = accountSwitch('e2ee_sync_history_resync_due')

export const isSyncEnabled = syncSwitch.get
export const isHistorySyncEnabled = historySwitch.get
export const isHistorySyncActive = (): boolean => isSyncEnabled() && isHistorySyncEnabled()
