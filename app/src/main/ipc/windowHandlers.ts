import { setupMainWindowHandlers } from './mainWindowHandlers'
import { setupMicrophoneWindowHandlers } from './microphoneWindowHandlers'
import { setupPromptWindowHandlers } from './promptWindowHandlers'
import { setupRelayHandlers } from './relayHandlers'
import { setupSystemSettingsHandlers } from './systemSettingsHandlers'
import { setupTooltipHandlers } from './tooltipHandlers'

/** The channels by which pages act on windows, the system's own settings included. */
export function setupWindowHandlers(): void {
  setupMicrophoneWindowHandlers()
  setupPromptWindowHandlers()
  setupTooltipHandlers()
  setupMainWindowHandlers()
  setupRelayHandlers()
  setupSystemSettingsHandlers()
}
