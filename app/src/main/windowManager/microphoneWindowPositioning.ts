/** Moves the floating window at its page's request: while the user drags the button, or to a remembered position. */
import { screen } from 'electron'
import { errorMessage } from '../../shared/errors'
import { getIntendedMicrophoneSize, getMicrophoneWindow, moveMicrophoneWindow } from './microphoneWindowHandler'
import { limitedPlace, placeInReach } from './microphoneWindowPlacement'
import { reparkIdlePromptWindowsNear } from './promptWindowController'

const CHANNEL = 'set-microphone-window-position'

/**
 * Works out an allowed place on the display that the window is heading for, and moves it only if
 * its position or size would change. The coordinates are of unknown type, so they are converted
 * with Number, and NaN or infinity ends the call before any geometry.
 */
export function positionMicrophoneWindow(x: unknown, y: unknown): void {
  console.log(`${CHANNEL}: received x:`, x, 'y:', y)
  const window = getMicrophoneWindow()
  if (!window || window.isDestroyed()) return
  const requested = { x: Number(x), y: Number(y) }
  if (!Number.isFinite(requested.x) || !Number.isFinite(requested.y)) {
    console.warn(`${CHANNEL}: ignoring non-finite coordinates`, { x, y })
    return
  }

  const current = window.getBounds()
  // The display is chosen by the centre of the window and not by its corner. A window 300 wide
  // requested at x 1800 has its centre at 1950, so it already belongs to a display that starts at
  // 1920.
  const display = screen.getDisplayNearestPoint({
    x: Math.round(requested.x + current.width / 2),
    y: Math.round(requested.y + current.height / 2),
  })
  const { place: allowed, limits } = limitedPlace(requested, current, display, process.platform === 'darwin')
  // Otherwise the recovery would move the window back at every step of a drag.
  const place = placeInReach({ ...current, ...allowed }, display)
  // The request is rounded before the comparison, so that a fraction alone, such as 100.4 becoming
  // 100, is not reported as clamped.
  if (place.x !== Math.round(requested.x) || place.y !== Math.round(requested.y)) {
    const bounds = { workArea: display.workArea, ...limits }
    const size = { width: current.width, height: current.height }
    console.warn(`${CHANNEL}: clamped out-of-bounds coordinates`, { requested, clamped: place, bounds, window: size })
  }
  // The order of the spreads matters: the intended size replaces the measured one, so a window at
  // the right place but with a drifted size still gets moved. If no size has been set yet, the
  // current one stays.
  const wanted = { ...current, ...getIntendedMicrophoneSize(), ...place }
  if (isSameRectangle(current, wanted)) return

  try {
    moveMicrophoneWindow(place.x, place.y)
    // Runs after the move, so that the closed prompt windows follow the button. It returns at once
    // while the display stays the same, which keeps it cheap during a drag.
    reparkIdlePromptWindowsNear(display)
    const applied = window.getBounds()
    if (!isSameRectangle(applied, wanted)) {
      const { id, bounds, scaleFactor } = display
      console.warn(`${CHANNEL}: OS adjusted position`, { requested, applied, display: { id, bounds, scaleFactor } })
    }
  } catch (error) {
    const computed = { validX: place.x, validY: place.y }
    console.error(`${CHANNEL}: failed to set position`, { error: errorMessage(error), requested: { x, y }, computed })
  }
}

const isSameRectangle = (one: Electron.Rectangle, other: Electron.Rectangle) =>
  one.x === other.x && one.y === other.y && one.width === other.width && one.height === other.height
