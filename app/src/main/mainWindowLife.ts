/** The main window's page records and writes for the whole application, so it has to outlive the close button and a crash. */
import { type BrowserWindow, Menu } from 'electron'
import { isQuitting } from './quitting'

const FORCED_SHOW_MS = 1500
const CRASH_LOOP_MS = 10_000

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

export function hideMainWindowInsteadOfClosing(window: BrowserWindow): void {
  window.on('close', (event) => {
    if (isQuitting()) {
      console.log('App is quitting, allowing main window to close.')
      return
    }
    event.preventDefault()
    window.hide()
    console.log('Main window hidden instead of closed.')
  })
}

/** Loads the page again when its process is gone; one that dies again at once would only die in a loop. */
export function reloadMainPageAfterCrash(window: BrowserWindow): void {
  let crashedAt = Number.NEGATIVE_INFINITY
  window.webContents.on('render-process-gone', (_event, { reason }) => {
    if (isQuitting()) return
    const isCrashLoop = Date.now() - crashedAt < CRASH_LOOP_MS
    crashedAt = Date.now()
    console.error(
      `Main window page is gone (${reason}). ${isCrashLoop ? 'Not loading it again.' : 'Loading it again.'}`,
    )
    if (isCrashLoop) return
    // The event comes while the old process is still being put away.
    setImmediate(() => {
      if (!window.isDestroyed()) window.webContents.reload()
    })
  })
}

export function setupEditMenu(window: BrowserWindow): void {
  window.webContents.on('context-menu', (_event, { isEditable }) => {
    if (!isEditable) return
    const menu = Menu.buildFromTemplate([
      { role: 'undo' },
      { role: 'redo' },
      { type: 'separator' },
      { role: 'cut' },
      { role: 'copy' },
      { role: 'paste' },
      { role: 'selectAll' },
    ])
    menu.popup({ window })
  })
}
