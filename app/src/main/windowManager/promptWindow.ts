/** The prompt menu and its submenu are two windows with views of one page, made alike. */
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
    // A panel takes the keyboard without activating Vudedir, so the user's program has it again once the panel closes.
    ...(process.platform === 'darwin' && { type: 'panel' }),
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    // On Windows the page also draws while its window waits off the screen, so that it opens with its new content.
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

/** From now on the window is never hidden again: it opens by a move, without the flash of a window that appears. */
function showOffScreen(window: BrowserWindow): void {
  if (window.isDestroyed()) return
  window.setIgnoreMouseEvents(true)
  window.setPosition(FAR_AWAY.x, FAR_AWAY.y)
  window.showInactive()
}
