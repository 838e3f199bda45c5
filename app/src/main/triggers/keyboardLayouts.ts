/**
 * Finds hotkeys that type a character. Registering one would keep the character from every program: to Windows, AltGr is
 * Ctrl+Alt, so Ctrl+Alt+C takes the Polish "ć".
 */
import { requestTrayImageUpdate } from '../tray/trayUpdates'
import { windowsCalls } from '../utils/windowsCalls'

const CONTROL = 0x11
const ALT = 0x12
const MODIFIERS = new Map([
  ['Shift', 0x10],
  ...['Control', 'Ctrl', 'CommandOrControl'].map((name) => [name, CONTROL] as const),
  ...['Alt', 'Option'].map((name) => [name, ALT] as const),
])
const IS_DOWN = 0x80
/** Without it, the call would use up a dead key that the user has just pressed. */
const KEEP_KEYBOARD_STATE = 4
const LONGEST_TEXT = 8
const CHECK_EVERY_MS = 2000

/** Undefined if these keys type nothing with AltGr on any of the user's keyboards. */
export function findTypedCharacter(accelerator: string): string | undefined {
  if (process.platform !== 'win32') return undefined
  const held = Buffer.alloc(256)
  let key = 0
  for (const part of partsOf(accelerator)) {
    const code = codeOf(part)
    if (!code) return undefined
    if (MODIFIERS.has(part)) held[code] = IS_DOWN
    else key = code
  }
  if (!held[CONTROL] || !held[ALT]) return undefined
  return getLayouts()
    .map((layout) => typedText(key, held, layout))
    .find((text) => /\P{Cc}/u.test(text))
}

/** Whether at least one key is down of a hotkey that types a character. */
export const isAnyKeyHeld = (accelerator: string): boolean =>
  partsOf(accelerator).some((part) => windowsCalls().getAsyncKeyState(codeOf(part)) < 0)

const partsOf = (accelerator: string) => accelerator.split('+').map((part) => part.trim())

/** Windows' code, or 0 for a key that types nothing. */
function codeOf(part: string): number {
  if (part === 'Space') return 0x20
  return MODIFIERS.get(part) ?? (/^[a-z\d]$/i.test(part) ? part.toUpperCase().charCodeAt(0) : 0)
}

function typedText(key: number, held: Buffer, layout: bigint): string {
  const text = Buffer.alloc(2 * LONGEST_TEXT)
  const length = windowsCalls().toUnicode(key, 0, held, text, LONGEST_TEXT, KEEP_KEYBOARD_STATE, layout)
  // Negative for a dead key, such as an accent.
  return text.toString('utf16le', 0, 2 * Math.abs(length))
}

/** Those of all the user's languages, in a fixed order. */
function getLayouts(): bigint[] {
  try {
    const { getKeyboardLayoutList } = windowsCalls()
    const layouts = new BigInt64Array(getKeyboardLayoutList(0, null))
    getKeyboardLayoutList(layouts.length, layouts)
    return [...layouts.sort()]
  } catch (error) {
    console.warn('The keyboard layouts could not be read:', error)
    return []
  }
}

/** Reports that the user has added or removed a keyboard, which Windows tells only the focused window. */
export function watchKeyboardLayouts(onChange: () => void): () => void {
  if (process.platform !== 'win32') return () => {}
  let known = String(getLayouts())
  const check = () => {
    // Windows does not report a change of the taskbar's theme either.
    requestTrayImageUpdate()
    const current = String(getLayouts())
    if (current === known) return
    known = current
    onChange()
  }
  const timer = known ? setInterval(check, CHECK_EVERY_MS) : undefined
  return () => clearInterval(timer)
}
