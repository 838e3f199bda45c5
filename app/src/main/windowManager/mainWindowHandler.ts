import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { app, BrowserWindow } from 'electron'
import { DEVELOPMENT_SERVER, usesDevelopmentServer } from '../utils/runMode'
import { setupPageSecurity } from '../utils/security'
import { MAIN_WINDOW_HEIGHT, MAIN_WINDOW_WIDTH } from './windowConstants'

let mainWindow: BrowserWindow | undefined

/** The window of the application's pages. Its page also records and turns speech into text, hidden or not. */
export function createMainWindow(): void {
  const isMac = process.platform === 'darwin'
  const appFolder = app.getAppPath()
  const window = new BrowserWindow({
    width: MAIN_WINDOW_WIDTH,
    height: MAIN_WINDOW_HEIGHT,
    // Elsewhere the page draws its own title bar.
    frame: isMac,
    icon: path.join(appFolder, 'assets', isMac ? 'Vudedir_logo.icns' : 'system_tray_logo-256-NEWSCALE.ico'),
    webPreferences: {
      preload: path.join(appFolder, 'build/preload.js'),
      nodeIntegration: false,
      contextIsolation: true,
      sandbox: true,
      // Dictation must keep its pace while the user works in another application.
      backgroundThrottling: false,
    },
  })
  mainWindow = window
  setupPageSecurity(window.webContents)

  const showsUpdatePreview = usesDevelopmentServer() && process.env.VUDEDIR_UPDATE_PREVIEW === '1'
  const address = usesDevelopmentServer()
    ? `${DEVELOPMENT_SERVER}/${showsUpdatePreview ? '?preview=update' : ''}`
    : pathToFileURL(path.join(appFolder, 'build/pages/index.html')).href
  window.loadURL(address).catch((error) => console.error('Main window page failed to load:', error))
  if (usesDevelopmentServer() && !showsUpdatePreview) window.webContents.openDevTools({ mode: 'bottom' })
}

export const getMainWindow = (): BrowserWindow | undefined => mainWindow
