/** The application's start-up sequence. Each step is implemented in its own module. */
import { app, type BrowserWindow, session } from 'electron'
import { errorMessage, errorStack } from '../shared/errors'
import { bringBackMainPage, setMainWindowPage, setMicrophoneWindowPage } from './appState'
import { initializeAutoLaunch } from './autoLaunchManager'
import { setupIpcHandlers } from './ipcHandlers'
import {
  enqueueTaskAction,
  flushPendingTaskActions,
  setupWindowsJumpList,
  setWindowsInitialized,
} from './jumpListManager'
import { setupApplicationMenu } from './lifecycle/applicationMenu'
import { keepSpeech } from './lifecycle/keepSpeech'
import { relayPowerEvents } from './lifecycle/powerEvents'
import { setIsQuitting } from './lifecycle/quitting'
import { restoreBeforeExit } from './lifecycle/restoreBeforeExit'
import { setupSecondInstance } from './lifecycle/secondInstance'
import { installLocalNetworkLock } from './localMode/localNetworkLock'
import { startMainStallMonitor } from './mainStallMonitor'
import { setupContentSecurityPolicy } from './security/contentSecurityPolicy'
import { setupPermissionRules } from './security/permissionRules'
import { setupSonioxHandshakes } from './security/sonioxHandshake'
import { unregisterGlobalShortcuts } from './shortcutHandler'
import { broadcastAuthState, setupSignInGate } from './signIn/signInGate'
import {
  dispatchWaitingAuthPayloads,
  inspectCommandLineForAuthUrl,
  listenForOpenedLinks,
  registerSignInScheme,
} from './signIn/signInLinks'
import { recordStartupStep } from './startupLogger'
import { requestTrayUpdate } from './tray/trayUpdates'
import { createTray } from './trayManager'
import { watchAccessibilityPermission } from './triggers/accessibilityWatch'
import { initializeAppUpdater } from './updaterService'
import { showDockIcon } from './utils/macDock'
import { blockForeignFiles } from './utils/security'
import { bringToFront } from './utils/windows'
import {
  createMainWindow,
  createMicrophoneWindow,
  ensurePromptDropdownWindow,
  ensurePromptSubmenuWindow,
  getWindow,
} from './windowManager'

/** Runs once, after this process has taken the single-instance lock. */
export function startAppLifecycle(start: { jumpTask: string | null; wasRelaunched: boolean }): void {
  recordStartupStep('lifecycle:start')
  chooseGraphics()
  // A Store package gets its application id from its manifest.
  if (process.platform === 'win32' && !process.windowsStore) app.setAppUserModelId('com.vudedir.app.v2')
  registerSignInScheme()
  inspectCommandLineForAuthUrl(process.argv)
  if (start.jumpTask) enqueueTaskAction(start.jumpTask)
  setupSecondInstance(start.wasRelaunched)
  listenForOpenedLinks()
  app.on('before-quit', (event) => {
    setIsQuitting(true)
    const kept = keepSpeech()
    if (!kept) return
    event.preventDefault()
    void kept.then(() => app.quit())
  })
  app.on('will-quit', (event) => {
    console.log('App is quitting. Unregistering global shortcuts.')
    unregisterGlobalShortcuts()
    const restored = restoreBeforeExit()
    if (!restored) return
    event.preventDefault()
    void restored.then(() => app.exit())
  })
  app.on('window-all-closed', () => {
    if (process.platform === 'darwin') return
    console.log('All windows closed. Quitting app.')
    app.quit()
  })

  app
    .whenReady()
    .then(bringUp)
    .catch((error) => {
      recordStartupStep('lifecycle:ready-rejection', errorStack(error))
      console.error('App failed during whenReady()', error)
    })
}

function bringUp(): void {
  recordStartupStep('lifecycle:ready')
  console.log('App is ready. Creating windows and setting up handlers.')
  startMainStallMonitor()
  setupContentSecurityPolicy(session.defaultSession)
  installLocalNetworkLock(session.defaultSession)
  blockForeignFiles(session.defaultSession)
  setupPermissionRules(session.defaultSession)
  setupSonioxHandshakes(session.defaultSession)
  setupApplicationMenu()
  showDockIcon()

  recordStartupStep('lifecycle:create-main-window:start')
  createMainWindow()
  const mainWindow = getWindow('main')
  if (!mainWindow) throw new Error('Main window creation failed')
  recordStartupStep('lifecycle:create-main-window:ok')

  const microphoneWindow = tryToCreateMicrophoneWindow()
  tryToCreatePromptWindows()

  setWindowsInitialized(true)
  setupWindowsJumpList()
  flushPendingTaskActions()
  setMainWindowPage(mainWindow.webContents)
  setMicrophoneWindowPage(microphoneWindow?.webContents)
  relayPowerEvents()
  broadcastAuthState()
  dispatchWaitingAuthPayloads()
  try {
    setupIpcHandlers()
    recordStartupStep('lifecycle:ipc-handlers:ok')
  } catch (error) {
    recordStartupStep('lifecycle:ipc-handlers:failed', errorMessage(error))
    console.error('Failed to setup one or more IPC handlers.', error)
  }
  attempt(initializeAppUpdater, 'Failed to initialize app updater.')
  initializeAutoLaunch().then(requestTrayUpdate, (error) => console.error('Auto launch initialization failed.', error))
  setupSignInGate()
  void watchAccessibilityPermission()
  attempt(createTray, 'Failed to create initial tray:')
  app.on('activate', showMainWindowAgain)
}

function attempt(step: () => void, failure: string): void {
  try {
    step()
  } catch (error) {
    console.error(failure, error)
  }
}

/** Dictation still works without the floating button, by hotkey and from the tray. */
function tryToCreateMicrophoneWindow(): BrowserWindow | undefined {
  try {
    const window = createMicrophoneWindow()
    recordStartupStep('lifecycle:create-microphone-window:ok')
    return window
  } catch (error) {
    recordStartupStep('lifecycle:create-microphone-window:failed', errorMessage(error))
    console.error('Failed to create microphone window. Continuing without it.', error)
  }
}

/** If this fails, the windows are created when the menu is first opened. */
function tryToCreatePromptWindows(): void {
  try {
    ensurePromptDropdownWindow()
    ensurePromptSubmenuWindow()
    recordStartupStep('lifecycle:create-prompt-windows:ok')
  } catch (error) {
    recordStartupStep('lifecycle:create-prompt-windows:failed', errorMessage(error))
    console.error('Failed to pre-create prompt windows. Continuing with lazy creation.', error)
  }
}

/** Software rendering is the default: it is fast enough and does not depend on the graphics driver. */
function chooseGraphics(): void {
  if (process.env.VUDEDIR_HW_ACCEL === '1') {
    console.log('[appLifecycle] hardware acceleration ON (VUDEDIR_HW_ACCEL=1)')
  } else {
    app.disableHardwareAcceleration()
  }
}

/** macOS: a click on the dock icon. */
function showMainWindowAgain(): void {
  if (!getWindow('main')) {
    console.log('App activate fired before main window existed. Recreating window.')
    bringBackMainPage()
    if (!getWindow('main')) console.error('Failed to create main window during activate handling.')
  }
  bringToFront(getWindow('main'))
}
