/**
 * The floating window is click-through, so its page cannot see the pointer. While the page has tracking on, this module
 * reports the pointer's position whenever it is near the window.
 */
import { type BrowserWindow, screen } from 'electron'
import type { WindowMessages } from '../../shared/channels'
import { errorMessage } from '../../shared/errors'
import type { Point, Rectangle } from '../../shared/screen'
import { sendToWindow } from '../messaging/windowMessages'

const POINTER_POLL_INTERVAL_MS = process.platform === 'win32' ? 90 : 140
const POINTER_NEAR_MARGIN_PX = 48

type MicrophonePointerUpdate = WindowMessages['microphone-pointer-update'][0]

interface PointerTick {
  near: boolean
}

export function isPointNearBounds(
  point: Point | undefined,
  bounds: Rectangle | undefined,
  margin = POINTER_NEAR_MARGIN_PX,
): boolean {
  if (!point || !bounds) return false
  const isWithin = (value: number, start: number, length: number) =>
    value >= start - margin && value <= start + length + margin
  // Both axes must match, so the near zone is a rectangle without rounded corners. A window at x
  // 500 with width 244 is near from 452 to 792.
  return isWithin(point.x, bounds.x, bounds.width) && isWithin(point.y, bounds.y, bounds.height)
}

/** A message is sent on every tick while the pointer is near, and once when it leaves. */
function computePointerTick(
  previous: PointerTick | null,
  cursor: Point,
  bounds: Rectangle,
): { next: PointerTick; message: MicrophonePointerUpdate | null } {
  const near = isPointNearBounds(cursor, bounds)
  if (near) return { next: { near }, message: { near, cursor, bounds } }
  // Only a previous tick that was also far silences the message. With no previous tick, near:
  // false is still sent, so the page learns where it starts.
  return { next: { near }, message: previous?.near === false ? null : { near } }
}

/**
 * The window is looked up on every tick, so a tracker can be created before its window exists.
 */
export function createMicrophonePointerTracker(
  getWindow: () => BrowserWindow | undefined,
  { intervalMs = POINTER_POLL_INTERVAL_MS } = {},
) {
  let interval: NodeJS.Timeout | undefined
  let previous: PointerTick | null = null

  function tick(): void {
    // An error thrown in a timer would otherwise be uncaught in the main process. Here it is
    // logged, and the interval tries again.
    try {
      const window = getWindow()
      // Returning here leaves the previous tick as it was, so the first tick after the window is
      // shown again is compared with the last one before it was hidden.
      if (!window || window.isDestroyed() || !window.isVisible()) return
      const { next, message } = computePointerTick(previous, screen.getCursorScreenPoint(), window.getBounds())
      previous = next
      if (message) sendToWindow(window, 'microphone-pointer-update', message)
    } catch (error) {
      console.warn('microphonePointerTracker: tick failed', errorMessage(error))
    }
  }

  return {
    setEnabled(enabled: boolean): void {
      // Repeating the current state neither starts a second interval nor resets the previous tick.
      if (enabled === Boolean(interval)) return
      clearInterval(interval)
      interval = undefined
      if (!enabled) return
      previous = null
      interval = setInterval(tick, intervalMs)
      // Reports at once instead of after the first interval. As the previous tick was just
      // cleared, this sends a message even for a distant pointer, provided the window is visible.
      tick()
    },
    isEnabled: () => interval !== undefined,
  }
}
