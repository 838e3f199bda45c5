/**
 * Windows fires a held hotkey on every key repeat, about 30 times a second. This guard ignores repeats until the key
 * listener sees the key released or, without the listener, until the repeats pause.
 */
import { getKeyReleasedAt, isKeyTrackingActive } from './physicalModifierState'

/** Longer than the longest key repeat delay that Windows allows. */
const FALLBACK_REPEAT_WINDOW_MS = 1050

/** The global key hook's codes, which increase along each keyboard row. */
const KEY_ROWS = { 2: '1234567890', 16: 'qwertyuiop', 30: 'asdfghjkl', 44: 'zxcvbnm' }
const KEYCODES = new Map([
  ...Object.entries(KEY_ROWS).flatMap(([first, keys]) =>
    [...keys].map((key, index) => [key, Number(first) + index] as const),
  ),
  ...Array.from({ length: 10 }, (_, index) => [`f${index + 1}`, 59 + index] as const),
  ...Object.entries({ f11: 87, f12: 88, space: 57, tab: 15, esc: 1, escape: 1, enter: 28, return: 28, backspace: 14 }),
])
const MODIFIERS = new Set(
  'control ctrl alt altgr option shift super meta win windows command cmd commandorcontrol cmdorctrl'.split(' '),
)

/** The code of the accelerator's main key. Null unless there is exactly one, and it is in the table. */
export function resolveAcceleratorKeycode(accelerator: string): number | null {
  const parts = accelerator.split('+').map((part) => part.trim().toLowerCase())
  const keys = parts.filter((part) => part && !MODIFIERS.has(part))
  return (keys.length === 1 && KEYCODES.get(keys[0] ?? '')) || null
}

/** Returns a function that decides whether to act on a hotkey event. */
export function createHotkeyRepeatGuard({
  now = () => performance.now(),
  isTracking,
  getReleasedAt,
}: {
  now?: () => number
  isTracking: () => boolean
  getReleasedAt: (keycode: number) => number | null
}) {
  const seen = new Map<string, { acceptedAt: number; lastAt: number }>()
  return function acceptHotkeyTrigger(accelerator: string, keycode: number | null): boolean {
    const at = now()
    const last = seen.get(accelerator)
    const isNewPress =
      !last ||
      at - last.lastAt > FALLBACK_REPEAT_WINDOW_MS ||
      (keycode !== null && isTracking() && (getReleasedAt(keycode) ?? Number.NEGATIVE_INFINITY) >= last.acceptedAt)
    seen.set(accelerator, { acceptedAt: isNewPress ? at : last.acceptedAt, lastAt: at })
    return isNewPress
  }
}

const acceptHotkeyTrigger = createHotkeyRepeatGuard({
  isTracking: isKeyTrackingActive,
  getReleasedAt: getKeyReleasedAt,
})

/** Lets the action run once for each press of its hotkey. */
export function guardKeyRepeat(accelerator: string, action: () => void): () => void {
  if (process.platform !== 'win32') return action
  const keycode = resolveAcceleratorKeycode(accelerator)
  let isRepeatLogged = false
  return () => {
    if (acceptHotkeyTrigger(accelerator, keycode)) {
      isRepeatLogged = false
      action()
    } else if (!isRepeatLogged) {
      isRepeatLogged = true
      console.log(`Global shortcut ${accelerator} held: key repeat ignored until release`)
    }
  }
}
