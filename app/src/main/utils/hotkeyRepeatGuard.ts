/**
 * Windows reports a held hotkey again for every key repeat, about 30 times a second. Here each press counts once: until the key
 * listener has seen the key go up or, where nobody sees that, until the repeats have stopped for a while.
 */
import { getKeyReleasedAt, isKeyTrackingActive } from './physicalModifierState'

/** Longer than the longest delay before a held key repeats that Windows lets the user choose. */
const FALLBACK_REPEAT_WINDOW_MS = 1050

/** The codes of the global key hook, which count along the rows of the keyboard. */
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

/** The code of the accelerator's one main key; null when it has another number of them, or one that is not known here. */
export function resolveAcceleratorKeycode(accelerator: string): number | null {
  const parts = accelerator.split('+').map((part) => part.trim().toLowerCase())
  const keys = parts.filter((part) => part && !MODIFIERS.has(part))
  return (keys.length === 1 && KEYCODES.get(keys[0] ?? '')) || null
}

/** Answers a function that tells whether to act on a report of the hotkey. */
export function createHotkeyRepeatGuard({
  now = Date.now,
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
