/** The main page records and transcribes for the whole application, so closing its window must not destroy it. */
import type { BrowserWindow } from 'electron'
import { isQuitting } from '../lifecycle/quitting'
import { sendToWindow } from '../messaging/windowMessages'

const FORCED_SHOW_MS = 1500

export function showMainWindowAtStart(window: BrowserWindow): void {
  window.once('ready-to-show', () => {
    if (!window.isVisible()) window.show()
    window.focus()
  })
  setTimeout(() => {
    if (window.isDestroyed() || window.isVisible()) return
    console.warn('Main window still hidden after startup; forcing show().')
    window.show()
  }, FORCED_SHOW_MS)
}

/** Without background throttling, the page itself always counts as visible. */
export function reportWhetherHidden(window: BrowserWindow): void {
  const report = () => sendToWindow(window, 'main-window-hidden', !window.isVisible() || window.isMinimized())
  window.on('hide', report).on('show', report).on('minimize', report).on('restore', report)
  // A page that reloads in a hidden window has not heard of it.
  window.webContents.on('did-finish-load', report)
}

export function hideMainWindowInsteadOfClosing(window: BrowserWindow): void {
  window.on('close', (event) => {
    if (isQuitting()) {
      console.log('App is quitting, allowing main window to close.')
      return
    }
    event.preventDefault()
    hideMainWindow(window)
    console.log('Main window hidden instead of closed.')
  })
}

function hideMainWindow(window: BrowserWindow): void {
  if (process.platform !== 'darwin' || !window.isFullScreen()) {
    window.hide()
    return
  }
  // Hidden in full screen, the window would leave its empty black space behind. Leaving it is an animation.
  window.once('leave-full-screen', () => window.hide())
  window.setFullScreen(false)
}
