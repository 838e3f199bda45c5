import type { DisplayClient } from '../x11/display'
import { BrowserWindow } from './browserWindow'
import { windows } from './registry'

/** Forwards events from the display and the window manager to each window. */
export function setupDisplayEvents(display: DisplayClient): void {
  display.on('bounds', (id, bounds) => BrowserWindow.fromId(id)?.onBounds(bounds))
  display.on('state', (id, state) => BrowserWindow.fromId(id)?.onState(state))
  display.on('closeRequest', (id) => BrowserWindow.fromId(id)?.close())
  display.on('active', (id) => {
    // The window that loses the focus is notified before the one that gains it.
    for (const window of windows()) if (window.id !== id) window.onFocus(false)
    if (id !== null) BrowserWindow.fromId(id)?.onFocus(true)
  })
}
