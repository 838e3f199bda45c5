/*
 * Gathers the setup of window, relay and system settings channels into one call for
 * `setupIpcHandlers`. The functions run one after another, so listeners they add for the same
 * event keep this order.
 */
import { setupMainWindowHandlers } from './mainWindowHandlers'
import { setupMicrophoneWindowHandlers } from './microphoneWindowHandlers'
import { setupPromptWindowHandlers } from './promptWindowHandlers'
import { setupRelayHandlers } from './relayHandlers'
import { setupSystemSettingsHandlers } from './systemSettingsHandlers'
import { setupTooltipHandlers } from './tooltipHandlers'

/** Channels through which pages control windows and open the system's settings. */
export function setupWindowHandlers(): void {
  setupMicrophoneWindowHandlers()
  setupPromptWindowHandlers()
  setupTooltipHandlers()
  setupMainWindowHandlers()
  setupRelayHandlers()
  setupSystemSettingsHandlers()
}
