/**
 * How the prompt windows come and go. On Windows they stay shown all the time and wait off the screen, where the pointer passes
 * through them: opening one is a move. Elsewhere they are hidden.
 */
import { type BrowserWindow, type Display, screen } from 'electron'
import type { Rectangle, Size } from '../../shared/screen'
import { wait } from '../../utils/wait'
import { getMicrophoneWindow } from './microphoneWindowHandler'
import { parkingPlace } from './promptWindowPlacement'

/** Windows needs that long to give a window the scale of another display. */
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
    // Hiding it gives the keyboard back to the application that had it.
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

/** Next to a display of another scale the window changes its size out of sight. */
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
