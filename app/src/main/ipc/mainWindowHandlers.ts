/*
 * Lets pages control the main window: its title bar buttons, and opening settings in it. These are
 * one-way messages without a reply, so an unavailable window is skipped or logged, and the page is
 * not told.
 */
import { listen } from '../messaging/channels'
import { getWindow } from '../windowManager'
import { openInMainWindow } from '../windowManager/mainWindowRoutes'

export function setupMainWindowHandlers(): void {
  // The buttons of the title bar, which the page draws itself.
  listen('minimize-main-window', () => getWindow('main')?.minimize())
  listen('maximize-restore-main-window', () => {
    const window = getWindow('main')
    // One button serves both directions, so the window's current state decides which one applies.
    if (window?.isMaximized()) window.unmaximize()
    else window?.maximize()
  })
  listen('close-main-window', () => getWindow('main')?.close())

  listen('open-audio-settings-panel', () => {
    console.log('IPC: open-audio-settings-panel received. Bringing settings window to front.')
    if (!openInMainWindow('/settings?tab=audio')) {
      console.warn('open-audio-settings-panel: mainWindow is unavailable.')
    }
  })
  // An empty or absent route opens the general settings page.
  listen('open-settings-panel', (_event, route) => {
    if (!openInMainWindow(route || '/settings')) console.warn('open-settings-panel: mainWindow is unavailable.')
  })
}
