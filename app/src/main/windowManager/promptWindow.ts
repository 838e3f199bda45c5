/** The prompt menu and its submenu are two windows that show different views of the same page. */
import { BrowserWindow } from 'electron'
import type { Size } from '../../shared/screen'
import { setupPageSecurity } from '../utils/security'
import { pageAddress, pagePreferences } from './appPage'
import { overlayWindow } from './overlayWindow'
import { FAR_AWAY } from './promptWindowPlacement'
import { reloadPageAfterCrash } from './reloadPageAfterCrash'

export function createPromptWindow(name: 'dropdown' | 'submenu', size: Size, query = ''): BrowserWindow {
  const isWindows = process.platform === 'win32'
  const window = new BrowserWindow({
    ...overlayWindow,
    ...size,
    ...FAR_AWAY,
    minimizable: false,
    maximizable: false,
    // On Windows the page keeps painting while parked off screen, so that it opens with up-to-date content.
    webPreferences: { ...pagePreferences(), backgroundThrottling: !isWindows },
  })
  setupPageSecurity(window.webContents)
  reloadPageAfterCrash(window, `Prompt ${name} window`)
  if (isWindows) window.webContents.once('did-finish-load', () => showOffScreen(window))

  const address = pageAddress('prompt-dropdown.html') + query
  console.log(`Loading prompt ${name} window from:`, address)
  window.loadURL(address).catch(({ code, message }) => {
    console.error(`Prompt ${name} window failed to load:`, code, message)
  })
  return window
}

/** From here on the window is opened by moving it into view, which avoids the flash of showing a hidden window. */
function showOffScreen(window: BrowserWindow): void {
  if (window.isDestroyed()) return
  window.setIgnoreMouseEvents(true)
  window.setPosition(FAR_AWAY.x, FAR_AWAY.y)
  window.showInactive()
}
