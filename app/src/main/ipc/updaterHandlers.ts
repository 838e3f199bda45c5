/*
 * Connects the pages to the updater, the tray badge and the record of dictation activity. Updater
 * requests return what the service gives, while the two flags are messages without a reply.
 */
import { notePageActivity } from '../lifecycle/dictationActivity'
import { answer, listen } from '../messaging/channels'
import { setTrayUpdateAvailable } from '../trayManager'
import {
  checkForUpdatesAndDownload,
  configureAppUpdaterFeedUrl,
  getAppUpdaterState,
  quitAndInstallUpdate,
} from '../updaterService'

export function setupUpdaterHandlers(): void {
  answer('app-updater:get-state', getAppUpdaterState)
  answer('app-updater:set-feed-url', (_event, feedUrl) => configureAppUpdaterFeedUrl(feedUrl))
  answer('app-updater:check-and-download', checkForUpdatesAndDownload)
  answer('app-updater:quit-and-install', quitAndInstallUpdate)
  listen(
    'app-updater:set-tray-badge',
    (_event, isAvailable) => setTrayUpdateAvailable(isAvailable === true),
    () => console.warn('Ignoring tray update badge from an untrusted sender.'),
  )
  // The sender is passed along because `notePageActivity` watches that page for a crash or reload.
  listen('app-updater:set-dictation-busy', (event, isBusy) => notePageActivity(event.sender, isBusy === true))
}
