/** Which keys the user holds, as the key listener last saw them. Key codes are those of the global key and mouse hook. */

/** The left key's code, then the right one's. Windows reports AltGr as Right Alt plus a synthetic Left Control. */
const MODIFIER_KEYCODES: Record<string, number[]> = {
  alt: [56, 3640],
  shift: [42, 54],
  control: [29, 3613],
  command: [3675, 3676],
}

/** A release can be missed, for example on the lock screen. A key that is really held auto-repeats much sooner. */
const STALE_AFTER_MS = 6000

let isTracking = false
const pressedAt = new Map<number, number>()
const releasedAt = new Map<number, number>()

export function startModifierTracking(): void {
  isTracking = true
  pressedAt.clear()
  releasedAt.clear()
}

export function stopModifierTracking(): void {
  isTracking = false
}

export const isKeyTrackingActive = (): boolean => isTracking

export function recordKeyDown(keycode: number, at = performance.now()): void {
  pressedAt.set(keycode, at)
}

export function recordKeyUp(keycode: number, at = performance.now()): void {
  pressedAt.delete(keycode)
  releasedAt.set(keycode, at)
}

/** Returns null when tracking is off or the name is not a modifier. */
export function isModifierHeld(modifier: string, at = performance.now()): boolean | null {
  const keycodes = MODIFIER_KEYCODES[modifier]
  if (!isTracking || !keycodes) return null
  return keycodes.some((keycode) => at - (pressedAt.get(keycode) ?? Number.NEGATIVE_INFINITY) < STALE_AFTER_MS)
}

export const getKeyReleasedAt = (keycode: number): number | null => releasedAt.get(keycode) ?? null
