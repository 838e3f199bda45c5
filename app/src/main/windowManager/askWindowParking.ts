/**
 * On Windows the Ask window waits off screen instead of hidden: a transparent window that is shown again looks washed out
 * until its opening animation ends, and a move is not animated. macOS would pull it back onto a display.
 */
import type { BrowserWindow } from 'electron'

const PARKED_X = -9999
const PARKED_Y = -9999

export const usesOffscreenParking = () => process.platform === 'win32'

export function parkAskWindow(window: BrowserWindow): void {
  if (!usesOffscreenParking()) {
    window.hide()
    return
  }
  try {
    window.setIgnoreMouseEvents(true)
    window.setBounds({ ...window.getBounds(), x: PARKED_X, y: PARKED_Y })
    // Hiding gives the keyboard back to the user's application; showing keeps the page painting.
    window.hide()
    window.showInactive()
  } catch (error) {
    console.warn('askWindowHandler: failed to park window, hiding instead', error)
    window.hide()
  }
}
