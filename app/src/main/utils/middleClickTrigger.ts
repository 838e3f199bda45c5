/**
 * Decides for each press whether the middle mouse button toggles dictation. In "double" mode a single wheel click keeps
 * its usual effect, such as opening a link in a new tab.
 */
import type { MiddleClickMode } from '../../shared/mainSettings'

/** The global mouse hook's number for the middle button. */
export const MIDDLE_MOUSE_BUTTON = 3

const MIDDLE_CLICK_MIN_INTERVAL_MS = 450
const MIDDLE_DOUBLE_CLICK_INTERVAL_MS = 400
/** A shorter gap is switch bounce or a duplicate event. */
const MIDDLE_DOUBLE_CLICK_MIN_GAP_MS = 60
/** After this long, assume that the release event was lost. */
const MAC_RELEASE_RESYNC_MS = 4000

const NEVER = Number.NEGATIVE_INFINITY

export function createMiddleClickTrigger(options: {
  isMuted: () => boolean
  isWarmingUp: () => boolean
  /** On macOS the hook reports a release of the button as a second press. */
  releaseReportedAsPress: boolean
}) {
  const { isMuted, isWarmingUp, releaseReportedAsPress } = options
  let mode: MiddleClickMode = 'double'
  let acceptedAt = NEVER
  let firstPressAt = NEVER
  let arePressesPaired = releaseReportedAsPress
  let isHeld = false
  let lastEventAt = NEVER

  /** Must also see presses that are ignored later, or presses and releases would get out of step. */
  function isRelease(now: number): boolean {
    if (!arePressesPaired) return false
    const ends = isHeld && now - lastEventAt < MAC_RELEASE_RESYNC_MS
    isHeld = !ends
    lastEventAt = now
    return ends
  }

  function acceptSingle(now: number): boolean {
    if (now - acceptedAt < MIDDLE_CLICK_MIN_INTERVAL_MS) return false
    acceptedAt = now
    return true
  }

  function acceptDouble(now: number): boolean {
    const gap = now - firstPressAt
    if (gap < MIDDLE_DOUBLE_CLICK_MIN_GAP_MS) return false
    const isSecond = gap <= MIDDLE_DOUBLE_CLICK_INTERVAL_MS
    firstPressAt = isSecond ? NEVER : now
    return isSecond
  }

  return {
    /** Whether this press of any button toggles dictation. */
    accept({ button }: { button: unknown }): boolean {
      const now = performance.now()
      if (button === MIDDLE_MOUSE_BUTTON && isRelease(now)) return false
      if (button !== MIDDLE_MOUSE_BUTTON || isMuted() || isWarmingUp()) {
        firstPressAt = NEVER
        return false
      }
      return mode === 'single' ? acceptSingle(now) : acceptDouble(now)
    },
    /** A hook that reports releases as such never reports them as presses. */
    noteRelease({ button }: { button: unknown }): void {
      if (button !== MIDDLE_MOUSE_BUTTON) return
      arePressesPaired = false
      isHeld = false
    },
    /** Also forgets earlier presses. */
    setMode(newMode: MiddleClickMode): void {
      mode = newMode
      acceptedAt = NEVER
      firstPressAt = NEVER
      isHeld = false
      lastEventAt = NEVER
    },
  }
}
