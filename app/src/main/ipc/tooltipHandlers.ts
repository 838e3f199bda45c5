import type { BrowserWindow } from 'electron'
import { type ToastPayload, takesPointer } from '../../shared/toastPayload'
import { listen, sendToWindow } from '../messaging/channels'
import { ensureTooltipWindow, getWindow } from '../windowManager'

/** The floating button's page places, fills and shows the tooltip window; the tooltip's own page can hide it. */
export function setupTooltipHandlers(): void {
  listen('set-tooltip-window-position', (_event, x, y) => {
    console.log('set-tooltip-window-position: received x:', x, 'y:', y)
    ensureTooltipWindow().setPosition(x, y)
  })
  listen('set-tooltip-window-size', (_event, width, height) => {
    console.log('set-tooltip-window-size: received width:', width, 'height:', height)
    ensureTooltipWindow().setSize(width, height)
  })
  listen('set-tooltip-window-visibility', (_event, isVisible) => {
    console.log('set-tooltip-window-visibility: received isVisible:', isVisible)
    if (isVisible) return ensureTooltipWindow().showInactive()
    const window = getWindow('tooltip')
    if (!window) return
    window.hide()
    // Otherwise the old notice would flash when the window is shown again.
    fill(window, undefined)
  })
  listen('tooltip-content', (_event, notice) => {
    const window = ensureTooltipWindow()
    // Click-through is a property of the window; the page cannot set it.
    window.setIgnoreMouseEvents(!takesPointer(notice))
    fill(window, notice)
  })
}

function fill(window: BrowserWindow, notice: ToastPayload | undefined): void {
  const send = () => sendToWindow(window, 'tooltip-content', notice)
  if (window.webContents.isLoading()) window.webContents.once('did-finish-load', send)
  else send()
}
