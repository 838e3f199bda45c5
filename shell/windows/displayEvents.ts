import type { DisplayClient } from '../x11/display'
import { BrowserWindow } from './browserWindow'
import { windows } from './registry'

/** Hands on to each window what the display and its window manager report about it. */
export function setupDisplayEvents(display: DisplayClient): void {
  display.on('bounds', (id, bounds) => BrowserWindow.fromId(id)?.onBounds(bounds))
  display.on('state', (id, state) => BrowserWindow.fromId(id)?.onState(state))
  display.on('closeRequest', (id) => BrowserWindow.fromId(id)?.close())
  display.on('active', (id) => {
    // Whoever loses the focus hears of it before the new owner does.
    for (const window of windows()) if (window.id !== id) window.onFocus(false)
    if (id !== null) BrowserWindow.fromId(id)?.onFocus(true)
  })
}
