/** The floating button's window. Its page draws the button and decides whether it is visible. */
import { BrowserWindow, screen } from 'electron'
import { WINDOW_HEIGHT, WINDOW_WIDTH } from '../../shared/microphoneWindowLayout'
import type { Point } from '../../shared/screen'
import { isQuitting } from '../lifecycle/quitting'
import { usesDevelopmentServer } from '../utils/runMode'
import { setupPageSecurity } from '../utils/security'
import { pageAddress, pagePreferences } from './appPage'
import { createMicrophonePointerTracker } from './microphonePointerTracker'
import { moveKeepingSize, resizeInPlace } from './microphoneWindowBounds'
import { firstPlacement } from './microphoneWindowPlacement'
import {
  ensureAlwaysOnTop,
  keepMicrophoneWindowRecoverable,
  startWindowsRecoveryWatchdog,
} from './microphoneWindowRecovery'
import { overlayWindowWithoutFocus } from './overlayWindow'
import { reloadPageAfterCrash } from './reloadPageAfterCrash'

export { getIntendedMicrophoneSize } from './microphoneWindowBounds'

const SIZE = { width: WINDOW_WIDTH, height: WINDOW_HEIGHT }

let microphoneWindow: BrowserWindow | undefined
const pointerTracker = createMicrophonePointerTracker(() => microphoneWindow)

export const getMicrophoneWindow = (): BrowserWindow | undefined => microphoneWindow

export function createMicrophoneWindow(): BrowserWindow {
  const place = startingPlace()
  console.log('microphoneWindowHandlerNew: Creating floating window:', { ...SIZE, ...place })
  const window = new BrowserWindow({
    ...SIZE,
    ...place,
    ...overlayWindowWithoutFocus,
    minimizable: false,
    maximizable: false,
    webPreferences: { ...pagePreferences(), backgroundThrottling: false },
  })
  microphoneWindow = window
  setupPageSecurity(window.webContents)
  loadPage(window)
  // Clicks reach the application underneath, until the page notices the pointer on its button.
  window.setIgnoreMouseEvents(true, { forward: true })
  ensureAlwaysOnTop(window)
  try {
    // By default this would hide the dock icon and the window for a moment.
    window.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true, skipTransformProcessType: true })
  } catch (error) {
    console.warn('microphoneWindowHandler: setVisibleOnAllWorkspaces failed', error)
  }

  window.webContents.on('did-finish-load', () => showAtItsPlace(window, place))
  const keepOnTop = () => ensureAlwaysOnTop(window)
  window.on('blur', keepOnTop).on('focus', keepOnTop).on('show', keepOnTop)
  window.on('restore', keepOnTop).on('minimize', keepOnTop)
  window.on('move', () => keepMicrophoneWindowRecoverable(window, 'moved'))
  // The window is never recreated, so it must not close.
  window.on('close', (event) => {
    if (!isQuitting()) event.preventDefault()
  })
  reloadPageAfterCrash(window, 'Microphone window')
  window.on('closed', () => pointerTracker.setEnabled(false))
  startWindowsRecoveryWatchdog(window)
  if (usesDevelopmentServer() || process.env.DEBUG_MICROPHONE_DEVTOOLS === '1') {
    window.webContents.openDevTools({ mode: 'detach' })
  }
  return window
}

export function moveMicrophoneWindow(x: number, y: number): void {
  if (microphoneWindow && !microphoneWindow.isDestroyed()) moveKeepingSize(microphoneWindow, x, y)
}

export function resizeMicrophoneWindow(width: number, height: number): void {
  // On Windows an invalid size would be remembered and applied with every move.
  if (!Number.isFinite(width) || !Number.isFinite(height)) return
  if (microphoneWindow && !microphoneWindow.isDestroyed()) resizeInPlace(microphoneWindow, width, height)
}

export function setMicrophonePointerTracking(enabled: boolean): void {
  pointerTracker.setEnabled(Boolean(enabled))
}

const startingPlace = () => firstPlacement(screen.getPrimaryDisplay().workArea, SIZE)

function loadPage(window: BrowserWindow): void {
  const address = pageAddress('microphone.html')
  console.log('microphoneWindowHandlerNew: Loading microphone window from:', address)
  window.loadURL(address).catch(({ code, message }) => {
    console.error('microphoneWindowHandlerNew: Microphone window failed to load:', code, message)
  })
}

/** The page may have moved the window to a remembered place while it was loading. */
function showAtItsPlace(window: BrowserWindow, createdAt: Point): void {
  console.log('microphoneWindowHandlerNew: Microphone window loaded successfully, positioning and showing window.')
  try {
    const { x, y } = window.getBounds()
    if (x === createdAt.x && y === createdAt.y) {
      const place = startingPlace()
      moveKeepingSize(window, place.x, place.y)
    } else {
      console.log('microphoneWindowHandlerNew: Keeping position set by the page', { x, y })
    }
  } catch (error) {
    console.error('microphoneWindowHandlerNew: Error positioning microphone window after load:', error)
  }
  // The user may be typing in the main window or elsewhere.
  window.showInactive()
  ensureAlwaysOnTop(window)
}
