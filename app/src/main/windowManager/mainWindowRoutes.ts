import { sendToWindow } from '../messaging/windowMessages'
import { bringToFront, whenPageLoaded } from '../utils/windows'
import { getWindow } from '.'

/**
 * Brings the main window to the front and opens a route ("/settings?tab=audio"). Returns false if there is no window.
 */
export function openInMainWindow(route: string): boolean {
  const window = getWindow('main')
  if (!window) return false
  bringToFront(window)
  whenPageLoaded(window.webContents, () => sendToWindow(window, 'navigate-to', route))
  return true
}
