/** The window that shows the floating button's notices beside it. */
import { BrowserWindow } from 'electron'
import { setupPageSecurity } from '../utils/security'
import { pageAddress, pagePreferences } from './appPage'
import { overlayWindowWithoutFocus } from './overlayWindow'
import { reloadPageAfterCrash } from './reloadPageAfterCrash'

let tooltipWindow: BrowserWindow | undefined

export const getTooltipWindow = (): BrowserWindow | undefined => tooltipWindow

/** It is made for the first notice, and hidden after each. */
export const ensureTooltipWindow = (): BrowserWindow =>
  tooltipWindow && !tooltipWindow.isDestroyed() ? tooltipWindow : createTooltipWindow()

export function createTooltipWindow(): BrowserWindow {
  const window = new BrowserWindow({
    ...overlayWindowWithoutFocus,
    width: 440,
    height: 120,
    webPreferences: pagePreferences(),
  })
  tooltipWindow = window
  setupPageSecurity(window.webContents)
  reloadPageAfterCrash(window, 'Tooltip window')
  const address = pageAddress('tooltip.html')
  console.log('tooltipWindowHandler: Loading tooltip window from:', address)
  window.loadURL(address).catch(({ code, message }) => {
    console.error('tooltipWindowHandler: Tooltip window failed to load:', code, message)
  })
  window.on('closed', () => {
    if (tooltipWindow === window) tooltipWindow = undefined
  })
  return window
}
