import { setupMainWindowHandlers } from './mainWindowHandlers'
import { setupMicrophoneWindowHandlers } from './microphoneWindowHandlers'
import { setupPromptWindowHandlers } from './promptWindowHandlers'
import { setupRelayHandlers } from './relayHandlers'
import { setupSystemSettingsHandlers } from './systemSettingsHandlers'

/** The channels by which pages act on windows, the system's own settings included. */
export function setupWindowHandlers(): void {
  setupMicrophoneWindowHandlers()
  setupPromptWindowHandlers()
  setupMainWindowHandlers()
  setupRelayHandlers()
  setupSystemSettingsHandlers()
}
