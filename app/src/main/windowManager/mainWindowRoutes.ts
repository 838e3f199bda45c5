import { sendToWindow } from '../ipc/channels'
import { bringToFront, whenPageLoaded } from '../utils/windows'
import { getWindows } from '.'

/** Brings the main window to the front with one of its pages open ("/settings?tab=audio"). Answers whether there is a window. */
export function openInMainWindow(route: string): boolean {
  const [window] = getWindows(['main'])
  if (!window) return false
  bringToFront(window)
  whenPageLoaded(window.webContents, () => sendToWindow(window, 'navigate-to', route))
  return true
}
