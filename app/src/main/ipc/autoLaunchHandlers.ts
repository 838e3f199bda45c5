/*
 * Lets a page read and change the auto-launch setting, and have the tray follow a change.
 */
import {
  getAutoLaunchSupport,
  isAutoLaunchEnabled,
  openAutoLaunchSettings,
  setAutoLaunchEnabled,
} from '../autoLaunchManager'
import { answer } from '../messaging/channels'
import { requestTrayUpdate } from '../tray/trayUpdates'

export function setupAutoLaunchHandlers(): void {
  answer('get-auto-launch-enabled', isAutoLaunchEnabled)
  answer('set-auto-launch-enabled', async (_event, enabled) => {
    const applied = await setAutoLaunchEnabled(enabled)
    // Comes after the await, so the tray is not updated before the change was applied. A rejected
    // change skips it.
    requestTrayUpdate()
    return applied
  })
  answer('get-auto-launch-support', getAutoLaunchSupport)
  answer('open-auto-launch-settings', openAutoLaunchSettings)
}
