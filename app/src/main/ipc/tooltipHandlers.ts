import { takesPointer } from '../../shared/toastPayload'
import { ensureTooltipWindow, getWindow } from '../windowManager'
import { listen, sendToWindow } from './channels'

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
    if (isVisible) ensureTooltipWindow().showInactive()
    else getWindow('tooltip')?.hide()
  })
  listen('tooltip-content', (_event, notice) => {
    const window = ensureTooltipWindow()
    // A page cannot let clicks through to other applications; only its window can.
    window.setIgnoreMouseEvents(!takesPointer(notice))
    const send = () => sendToWindow(window, 'tooltip-content', notice)
    if (window.webContents.isLoading()) window.webContents.once('did-finish-load', send)
    else send()
  })
}
