/*
 * Registers the channels through which pages read facts about the machine, its displays and the
 * application, and start application-wide actions. Channels set up with `answer` return their
 * handler's value to the page, while those set up with `listen` take a message and reply nothing.
 * The actions are passed on to the shortcut, onboarding and window modules, so this code holds no
 * state of its own.
 */
import { app, type Display, screen } from 'electron'
import type { DisplayInfo } from '../../shared/screen'
import { answer, listen, sendToWindow, sendToWindows } from '../messaging/channels'
import { failure, reportFailure } from '../messaging/outcomes'
import { sendSettingsUpdate } from '../messaging/settingsUpdates'
import { openExternalLink } from '../security/externalLinks'
import {
  getHotkeyRefusal,
  reregisterGlobalShortcuts,
  resumeGlobalShortcuts,
  suspendGlobalShortcuts,
} from '../shortcutHandler'
import { setOnboardingActive } from '../triggers/onboarding'
import { readStoredHotkey } from '../triggers/storedHotkeys'
import { getWindow } from '../windowManager'
import { setupAutoLaunchHandlers } from './autoLaunchHandlers'
import { setupRecordingHandlers } from './recordingHandlers'

/** Channels for system information and application-wide actions. */
export function setupSystemHandlers(): void {
  answer('get-platform', () => process.platform)
  // A translated x64 build sees 'x64' in `process.arch`, so the translation flag is needed to
  // report the real processor.
  answer('get-processor', () => (app.runningUnderARM64Translation ? 'arm64' : process.arch))
  answer('get-app-version', () => app.getVersion())
  answer('get-record-hotkey', () => readStoredHotkey('recordHotkey'))
  const openLink = (link: string) =>
    reportFailure('Failed to open external URL', async () => {
      // Success is returned only once this has resolved; a rejection is left to `reportFailure`.
      await openExternalLink(link)
      return { success: true }
    })
  answer('shell-open-external', (_event, link) => openLink(link), failure)
  listen('quit-app', () => app.quit())

  setupDisplayHandlers()
  setupAutoLaunchHandlers()
  setupRecordingHandlers()

  listen('update-frequency', (_event, level) => {
    const window = getWindow('microphone')
    // A level that arrives while the window is missing or still loading is dropped, not queued.
    if (window && !window.webContents.isLoading()) sendToWindow(window, 'frequency-data', level)
  })
  answer('get-hotkey-refusal', (_event, accelerator) => getHotkeyRefusal(accelerator))
  listen('reregister-shortcuts', () => {
    console.log('Re-registering global shortcuts with new hotkeys')
    reregisterGlobalShortcuts()
  })
  listen('set-shortcuts-suspended', (_event, suspended) => {
    const window = getWindow('main')
    if (suspended && window) suspendGlobalShortcuts(window)
    else resumeGlobalShortcuts()
  })
  listen('set-onboarding-active', (_event, active) => {
    console.log(`Setting onboarding active state to: ${active}`)
    setOnboardingActive(active)
    sendSettingsUpdate('onboardingActive', active, ['microphone'])
  })
  listen('cancel-recording', (_event, request) => {
    // The spread comes first so that the default can fill an absent or empty source: an undefined
    // request becomes { source: 'renderer' }.
    const cancel = { ...request, source: request?.source || 'renderer' }
    console.log('Renderer requested cancel-recording', cancel)
    sendToWindows(['main', 'microphone'], 'cancel-recording', cancel)
  })
}

function setupDisplayHandlers(): void {
  answer('get-mouse-cursor-position', () => screen.getCursorScreenPoint())
  answer('get-primary-display', () => describe(screen.getPrimaryDisplay()))
  answer('get-microphone-display', () => {
    const window = getWindow('microphone')
    // This picks the display that the window overlaps most, or the primary one while there is no
    // window.
    return describe(window ? screen.getDisplayMatching(window.getBounds()) : screen.getPrimaryDisplay())
  })
  answer('get-display-bounds', () => screen.getAllDisplays().map(({ bounds }) => bounds))
}

/**
 * Electron's display object has many more fields; only these three reach the page.
 */
const describe = ({ workAreaSize, workArea, bounds }: Display): DisplayInfo => ({ workAreaSize, workArea, bounds })
