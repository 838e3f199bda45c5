/*
 * Builds the template of the tray's context menu and carries out what its items do. Labels, ticks
 * and enabled states are read once per build, so a change shows only after the tray has been
 * rebuilt. Some items act in the main process, while others bring up a window or send its page a
 * message and leave the work to that page. Switching the launch at startup also requests a
 * rebuild, because its outcome is known only afterwards.
 */
import { app, type MenuItemConstructorOptions } from 'electron'
import { isRestartInProgress, restartApplication } from '../appRestart'
import { getIsRecording, toggleIsRecording } from '../appState'
import { setAutoLaunchEnabled } from '../autoLaunchManager'
import { openAskRecents } from '../contextSessionManager'
import { keepSpeech } from '../lifecycle/keepSpeech'
import { setIsQuitting } from '../lifecycle/quitting'
import { sendToWindow, sendToWindows } from '../messaging/channels'
import { sendSettingsUpdate } from '../messaging/settingsUpdates'
import { getMicrophoneHiddenState, setMicrophoneHiddenState } from '../microphoneVisibilityController'
import { getAuthState } from '../signIn/signInGate'
import { bringToFront, whenPageLoaded } from '../utils/windows'
import { getWindow } from '../windowManager'
import { openInMainWindow } from '../windowManager/mainWindowRoutes'
import { requestTrayUpdate } from './trayUpdates'

/**
 * Without the constant type, the value would widen to a string, which the menu's type does not
 * accept.
 */
const SEPARATOR = { type: 'separator' } as const

/**
 * The caller passes in what it caches; the rest is read here from the modules that own it.
 * Optional items are spread from an array that is empty when they do not apply, so the separator
 * after the update item goes with it.
 */
export function buildTrayMenu(state: { hasUpdate: boolean; launchesAtLogin: boolean }): MenuItemConstructorOptions[] {
  // Both items for the floating button are greyed out while its window does not exist.
  const hasFloatingButton = Boolean(getWindow('microphone'))
  const updateLabel = process.platform === 'darwin' ? 'Install Update…' : 'Update Available…'
  return [
    ...(state.hasUpdate ? [{ label: updateLabel, click: showUpdateInApp }, SEPARATOR] : []),
    {
      label: getIsRecording() ? 'Stop Recording' : 'Start Recording',
      click: () => toggleIsRecording({ mode: 'transcription', triggerSource: 'tray_menu' }),
    },
    { label: 'Ask Vudedir', click: openAsk },
    {
      label: 'Launch at startup',
      type: 'checkbox',
      checked: state.launchesAtLogin,
      // Electron has already flipped the tick when this runs, so it holds the state that the user
      // wants, not the previous one.
      click: ({ checked }) => void switchAutoLaunch(checked),
    },
    {
      label: getMicrophoneHiddenState() ? 'Show Floating Button' : 'Hide Floating Button',
      enabled: hasFloatingButton,
      // Reads the state again at the click, as it may have changed since the menu was built.
      click: () => setMicrophoneHiddenState(!getMicrophoneHiddenState()),
    },
    { label: 'Reset button to default position', enabled: hasFloatingButton, click: dispatchResetMicrophonePosition },
    SEPARATOR,
    { label: 'View History', click: () => openInMainWindow('/history') },
    { label: 'Open Settings', click: () => openInMainWindow('/settings') },
    { label: 'Microphone Settings', click: () => openInMainWindow('/settings?tab=audio') },
    { label: 'Contact Support', click: contactSupport },
    { label: 'Restart Vudedir', enabled: !isRestartInProgress(), click: restart },
    SEPARATOR,
    ...(getAuthState() === 'authenticated' ? [{ label: 'Sign Out', click: signOut }] : []),
    { label: 'Exit', click: exit },
  ]
}

/**
 * Installs nothing itself: the page shows its banner, and the user goes on from there.
 */
function showUpdateInApp(): void {
  const window = getWindow('main')
  if (!window) return
  console.log('Tray: Update item selected. Showing the update banner.')
  bringToFront(window)
  sendToWindow(window, 'app-update-reveal')
}

function openAsk(): void {
  console.log('Tray: Ask Vudedir selected.')
  openAskRecents()
}

/** The system can refuse. The new menu then shows the item unchecked again. */
async function switchAutoLaunch(wanted: boolean): Promise<void> {
  const applied = await setAutoLaunchEnabled(wanted)
  // Sends what is in force, not what was asked for. If the user ticks the item and the system
  // refuses, both windows receive false.
  sendSettingsUpdate('autoLaunch', applied, ['main', 'microphone'])
  requestTrayUpdate()
}

function dispatchResetMicrophonePosition(): void {
  const window = getWindow('microphone')
  if (!window) {
    console.warn('Tray: Cannot reset microphone position — window unavailable or destroyed.')
    return
  }
  // A message that arrives before the page listens would be lost, so this waits for the page.
  whenPageLoaded(window.webContents, () => {
    console.log('Tray: Dispatching reset-position event from tray menu.')
    sendToWindow(window, 'reset-position')
  })
}

function contactSupport(): void {
  bringToFront(getWindow('main'))
  sendToWindows(['main'], 'open-feedback', { category: 'support', source: 'tray' })
}

function restart(): void {
  console.log('Tray: Restart Vudedir selected.')
  void restartApplication()
}

/**
 * Only asks the main window's page to sign out. The item goes away with a rebuild after the state
 * has changed.
 */
function signOut(): void {
  console.log('Tray: Sign out clicked.')
  sendToWindows(['main'], 'sign-out-request')
}

/**
 * The order matters: mark the quit, let the speech be kept, remove the windows, then quit.
 */
async function exit(): Promise<void> {
  console.log('Tray: Exit clicked. Quitting app.')
  setIsQuitting(true)
  // Before the windows go, because the main window's page saves a running recording.
  await keepSpeech()
  // Destroying a window skips its close events, so no handler or page can hold up the exit.
  getWindow('main')?.destroy()
  getWindow('microphone')?.destroy()
  app.quit()
}
