import { setupMainWindowHandlers } from './mainWindowHandlers'
import { setupMicrophoneWindowHandlers } from './microphoneWindowHandlers'
import { setupSettingsRelay } from './settingsRelay'

/** The channels by which pages act on windows: each window's own, and what one window tells the others. */
export function setupWindowHandlers(): void {
  setupMicrophoneWindowHandlers()
  setupMainWindowHandlers()
  setupSettingsRelay()
}
