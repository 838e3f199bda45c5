/*
 * Calls the setup function of each group of channels once, so that pages can reach the main
 * process. The sign-in gate and two synchronous startup channels are registered elsewhere. A test
 * compares the registered names with the declared ones, so a declared message with no listener, or
 * with two, makes it fail.
 */
import { setupAppStateHandlers } from './ipc/appStateHandlers'
import { setupAudioHandlers } from './ipc/audioHandlers'
import { setupClipboardHandlers } from './ipc/clipboardHandlers'
import { setupContextSessionHandlers } from './ipc/contextSessionHandlers'
import { setupDurableValuesHandlers } from './ipc/durableValuesHandlers'
import { setupFileExportHandlers } from './ipc/fileExportHandlers'
import { setupHistoryHandlers } from './ipc/historyHandlers'
import { setupLocalActionsHandlers } from './ipc/localActionsHandlers'
import { setupLocalAsrHandlers } from './ipc/localAsrHandlers'
import { setupLocalLlmHandlers } from './ipc/localLlmHandlers'
import { setupLocalModeHandlers } from './ipc/localModeHandlers'
import { setupLocalPromptHandlers } from './ipc/localPromptHandlers'
import { setupNotificationHandlers } from './ipc/notificationHandlers'
import { setupSecureStoreHandlers } from './ipc/secureStoreHandlers'
import { setupSettingsHandlers } from './ipc/settingsHandlers'
import { setupStorageHandlers } from './ipc/storageHandlers'
import { setupSyncKeyHandlers } from './ipc/syncKeyHandlers'
import { setupSystemHandlers } from './ipc/systemHandlers'
import { setupUpdaterHandlers } from './ipc/updaterHandlers'
import { setupWindowHandlers } from './ipc/windowHandlers'

/** Registers all channels. The order matters: recording listeners run in the order in which they are added. */
export function setupIpcHandlers(): void {
  setupAppStateHandlers()
  setupClipboardHandlers()
  // This sets up six groups of its own, including the microphone window's, all ahead of the
  // recording handlers.
  setupWindowHandlers()
  setupDurableValuesHandlers()
  setupHistoryHandlers()
  setupSyncKeyHandlers()
  setupSettingsHandlers()
  // The recording handlers are registered inside this call, so moving it also moves them relative
  // to the window and audio handlers.
  setupSystemHandlers()
  setupStorageHandlers()
  setupFileExportHandlers()
  setupSecureStoreHandlers()
  setupAudioHandlers()
  setupUpdaterHandlers()
  setupNotificationHandlers()
  setupContextSessionHandlers()
  setupLocalModeHandlers()
  setupLocalAsrHandlers()
  setupLocalLlmHandlers()
  setupLocalActionsHandlers()
  setupLocalPromptHandlers()
}
