import { setupMainWindowHandlers } from './mainWindowHandlers'
import { setupMicrophoneWindowHandlers } from './microphoneWindowHandlers'
import { setupRelayHandlers } from './relayHandlers'
import { setupSystemSettingsHandlers } from './systemSettingsHandlers'

/** The channels by which pages act on windows, the system's own settings included. */
export function setupWindowHandlers(): void {
  setupMicrophoneWindowHandlers()
  setupMainWindowHandlers()
  setupRelayHandlers()
  setupSystemSettingsHandlers()
}
