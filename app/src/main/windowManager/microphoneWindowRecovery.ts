/** Keeps the floating window on top and on screen, also when the displays change. */
import { type BrowserWindow, screen } from 'electron'
import { errorMessage } from '../../shared/errors'
import { getIntendedMicrophoneSize, moveKeepingSize } from './microphoneWindowBounds'
import { placeInReach } from './microphoneWindowPlacement'

const WATCHDOG_MS = 15_000
/** Windows keeps moving windows for a moment after a display change. */
const DISPLAY_SETTLE_MS = 1000
const SIZE_TOLERANCE = 1

/**
 * The two calls fail separately: an error from the first is logged and the window is still moved
 * to the top.
 */
export function ensureAlwaysOnTop(window: BrowserWindow): void {
  if (window.isDestroyed()) return
  try {
    window.setAlwaysOnTop(true, 'floating', process.platform === 'win32' ? 1 : 0)
  } catch (error) {
    console.warn('microphoneWindowHandler: setAlwaysOnTop failed', error)
  }
  try {
    window.moveTop()
  } catch (error) {
    console.warn('microphoneWindowHandler: moveTop failed', error)
  }
}

/**
 * Makes at most one correction per call. The position comes first, because moving the window back
 * also restores its size; the size is checked only if the window is already within reach. The
 * reason appears only in the log.
 */
export function keepMicrophoneWindowRecoverable(window: BrowserWindow, reason: string): void {
  if (window.isDestroyed()) return
  ensureAlwaysOnTop(window)
  const bounds = window.getBounds()
  const { x, y, width, height } = bounds
  const display = screen.getDisplayMatching(bounds)
  const to = placeInReach(bounds, display)
  if (to.x !== x || to.y !== y) {
    console.warn('microphoneWindowHandler: recovered offscreen microphone window', {
      reason,
      from: { x, y },
      to,
      workArea: display.workArea,
    })
    moveKeepingSize(window, to.x, to.y)
    return
  }
  const intended = getIntendedMicrophoneSize()
  if (!intended) return
  // The larger of the two differences counts. With an intended size of 300 by 48, a width of 301
  // gives 1 and is left alone, while 302 gives 2 and is corrected.
  const drift = Math.max(Math.abs(width - intended.width), Math.abs(height - intended.height))
  if (drift <= SIZE_TOLERANCE) return
  console.warn('microphoneWindowHandler: restored microphone window size', {
    reason,
    from: { width, height },
    to: intended,
  })
  // The position is unchanged here; the move serves only to apply the intended size again.
  moveKeepingSize(window, x, y)
}

/** Windows raises no reliable event when a window ends up off screen, so this polls until the window closes. */
export function startWindowsRecoveryWatchdog(window: BrowserWindow): void {
  if (process.platform !== 'win32') return
  // Runs from timers and display events, where no caller could catch an error. Catching it here
  // also lets the next cycle try again.
  const recover = (reason: string) => {
    try {
      keepMicrophoneWindowRecoverable(window, reason)
    } catch (error) {
      console.warn('microphoneWindowHandler: recovery cycle failed', reason, errorMessage(error))
    }
  }
  const onDisplayChange = () => {
    recover('display-change')
    // This timer is not cleared when the window closes. If it fires afterwards, the check for a
    // destroyed window ends it.
    setTimeout(recover, DISPLAY_SETTLE_MS, 'display-change-settled')
  }
  const interval = setInterval(recover, WATCHDOG_MS, 'watchdog')
  screen.on('display-metrics-changed', onDisplayChange)
  screen.on('display-added', onDisplayChange)
  screen.on('display-removed', onDisplayChange)
  // The screen object outlives the window, so its listeners must be removed, or they would keep
  // the closed window referenced and add up with every new one. Removal needs the same function
  // that was registered.
  window.once('closed', () => {
    clearInterval(interval)
    screen.off('display-metrics-changed', onDisplayChange)
    screen.off('display-added', onDisplayChange)
    screen.off('display-removed', onDisplayChange)
  })
}
