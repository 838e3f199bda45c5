/** The window that shows the floating button's notices. It is created for the first notice, and hidden after each. */
import { BrowserWindow } from 'electron'
import { setupPageSecurity } from '../utils/security'
import { pageAddress, pagePreferences } from './appPage'
import { overlayWindowWithoutFocus } from './overlayWindow'
import { reloadPageAfterCrash } from './reloadPageAfterCrash'
import { windowOnDemand } from './windowOnDemand'

/**
 * Importing this module creates no window: `getTooltipWindow` returns undefined until
 * `ensureTooltipWindow` has been called, and again once the window is destroyed.
 */
export const { get: getTooltipWindow, ensure: ensureTooltipWindow } = windowOnDemand(createTooltipWindow)

function createTooltipWindow(): BrowserWindow {
  const window = new BrowserWindow({
    ...overlayWindowWithoutFocus,
    width: 440,
    height: 120,
    webPreferences: pagePreferences(),
  })
  // Both are attached before the page starts to load, so they cover the first load too.
  setupPageSecurity(window.webContents)
  reloadPageAfterCrash(window, 'Tooltip window')
  const address = pageAddress('tooltip.html')
  console.log('tooltipWindowHandler: Loading tooltip window from:', address)
  // The window is returned without waiting for the page. A failed load is logged here, or it would
  // be an unhandled rejection.
  window.loadURL(address).catch(({ code, message }) => {
    console.error('tooltipWindowHandler: Tooltip window failed to load:', code, message)
  })
  return window
}
