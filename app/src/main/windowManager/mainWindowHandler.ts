/*
 * Creates the main window, keeps the reference to it and loads its page. The handlers for showing,
 * closing, crashes and the context menu are attached before the page begins to load, so that they
 * miss none of its events. Until creation the getter gives undefined, and afterwards it keeps
 * giving the same window.
 */
import path from 'node:path'
import { app, BrowserWindow } from 'electron'
import { usesDevelopmentServer } from '../utils/runMode'
import { setupPageSecurity } from '../utils/security'
import { pageAddress, pagePreferences } from './appPage'
import { setupEditMenu } from './contextMenus'
import { hideMainWindowInsteadOfClosing, reportWhetherHidden, showMainWindowAtStart } from './mainWindowLife'
import { reloadPageAfterCrash } from './reloadPageAfterCrash'
import { MAIN_WINDOW_HEIGHT, MAIN_WINDOW_WIDTH } from './windowConstants'

let mainWindow: BrowserWindow | undefined

/** The main window's page also records and transcribes, even while the window is hidden. */
export function createMainWindow(): void {
  const isMac = process.platform === 'darwin'
  const window = new BrowserWindow({
    width: MAIN_WINDOW_WIDTH,
    height: MAIN_WINDOW_HEIGHT,
    // Elsewhere the page draws its own title bar.
    frame: isMac,
    icon: path.join(app.getAppPath(), 'assets', isMac ? 'Vudedir_logo.png' : 'system_tray_logo-256-NEWSCALE.ico'),
    // Dictation must not slow down while the user works in another application.
    webPreferences: { ...pagePreferences(), backgroundThrottling: false },
  })
  mainWindow = window
  setupPageSecurity(window.webContents)
  showMainWindowAtStart(window)
  hideMainWindowInsteadOfClosing(window)
  reportWhetherHidden(window)
  reloadPageAfterCrash(window, 'Main window')
  setupEditMenu(window)

  // The preview needs both the development server and the value "1". It then adds its query to the
  // page's address and leaves the developer tools closed.
  const showsUpdatePreview = usesDevelopmentServer() && process.env.VUDEDIR_UPDATE_PREVIEW === '1'
  const address = pageAddress('index.html') + (showsUpdatePreview ? '?preview=update' : '')
  // loadURL rejects when the page cannot be loaded. Without this handler that would be an
  // unhandled rejection in the main process.
  window.loadURL(address).catch((error) => console.error('Main window page failed to load:', error))
  if (usesDevelopmentServer() && !showsUpdatePreview) window.webContents.openDevTools({ mode: 'bottom' })
}

export const getMainWindow = (): BrowserWindow | undefined => mainWindow
