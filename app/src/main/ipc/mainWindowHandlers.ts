import { getMainWindow } from '../windowManager'
import { listen } from './channels'

/** The buttons of the title bar that the main window's page draws itself. */
export function setupMainWindowHandlers(): void {
  listen('minimize-main-window', () => livingMainWindow()?.minimize())
  listen('maximize-restore-main-window', () => {
    const window = livingMainWindow()
    if (window?.isMaximized()) window.unmaximize()
    else window?.maximize()
  })
  listen('close-main-window', () => livingMainWindow()?.close())
}

function livingMainWindow() {
  const window = getMainWindow()
  return window?.isDestroyed() ? undefined : window
}
