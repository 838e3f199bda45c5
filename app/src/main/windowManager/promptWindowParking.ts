/**
 * Hides and reveals the prompt windows. On Windows they stay shown, parked off screen and click-through, and open by
 * moving into view. On other systems they are hidden.
 */
import { type BrowserWindow, type Display, screen } from 'electron'
import type { Rectangle, Size } from '../../shared/screen'
import { wait } from '../../utils/wait'
import { getMicrophoneWindow } from './microphoneWindowHandler'
import { parkingPlace } from './promptWindowPlacement'

/** The time that Windows needs to apply another display's scale to a window. */
const SCALE_CHANGE_SETTLE_MS = 120

export const waitsOffScreen = () => process.platform === 'win32'

const parkingPlaceNear = (display: Display | undefined, { width, height }: Size) =>
  parkingPlace({ width, height }, display, screen.getAllDisplays(), (place) => screen.getDisplayMatching(place))

function moveTo(window: BrowserWindow, place: Partial<Rectangle>): void {
  window.setBounds({ ...window.getBounds(), ...place })
}

export function parkPromptWindow(window: BrowserWindow): void {
  if (window.isDestroyed()) return
  try {
    window.setIgnoreMouseEvents(true)
    if (!waitsOffScreen()) {
      window.hide()
      return
    }
    const microphone = getMicrophoneWindow()
    const display = microphone?.isDestroyed() === false ? screen.getDisplayMatching(microphone.getBounds()) : undefined
    moveTo(window, parkingPlaceNear(display, window.getBounds()))
    // Hiding the window returns the focus to the previous application.
    window.hide()
    window.showInactive()
  } catch (error) {
    console.error('parkPromptWindow: failed to park window', error)
  }
}

export function revealPromptWindow(window: BrowserWindow, bounds?: Rectangle): void {
  if (window.isDestroyed()) return
  try {
    window.setIgnoreMouseEvents(false)
    if (bounds) window.setBounds(bounds)
    if (!window.isVisible()) window.showInactive()
    window.focus()
  } catch (error) {
    console.error('revealPromptWindow: failed to reveal window', error)
  }
}

/** If the target display has another scale, parks the window beside it first, so that it resizes off screen. */
export async function takeOnScaleOf(target: Rectangle, window: BrowserWindow): Promise<void> {
  if (!waitsOffScreen()) return
  const display = screen.getDisplayMatching(target)
  if (screen.getDisplayMatching(window.getBounds()).scaleFactor === display.scaleFactor) return
  window.setBounds({ ...target, ...parkingPlaceNear(display, target) })
  await wait(SCALE_CHANGE_SETTLE_MS)
}

export function moveParkedWindow(window: BrowserWindow, display: Display): void {
  try {
    moveTo(window, parkingPlaceNear(display, window.getBounds()))
  } catch (error) {
    console.warn('reparkIdlePromptWindowsNear: failed to move parked window', error)
  }
}
