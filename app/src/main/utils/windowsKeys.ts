/**
 * Sends keys on Windows. A chord is one call, so that the user's own keys cannot come between its keys. Each key has its
 * scan code too, because Remote Desktop and its like pass nothing else on.
 */
import type { KeyInjector } from './keyInjectors'
import { windowsCalls } from './windowsCalls'

/** Virtual key codes. Letters and digits are their own codes. */
const KEY_CODES: Record<string, number> = { control: 0xa2, shift: 0xa0, alt: 0xa4, command: 0x5b, insert: 0x2d }
/** Control, Shift, Alt and the Windows key, on both sides. */
const MODIFIERS = [0xa2, 0xa3, 0xa0, 0xa1, 0xa4, 0xa5, 0x5b, 0x5c]
/** Keys whose scan code belongs to an older key as well: the right modifiers, both Windows keys and Insert. */
const EXTENDED = [0xa1, 0xa3, 0xa5, 0x5b, 0x5c, 0x2d]
/** No keyboard has this key. After a tap of it, letting go of Alt or a Windows key opens no menu. */
const NO_KEY = 0xe8

const IS_EXTENDED = 1
const IS_RELEASE = 2
const IS_CHARACTER = 4
const TO_SCAN_CODE = 0
const INPUT_SIZE = 40
const INPUT_KEYBOARD = 1
const THREAD_INFO_SIZE = 72
/** A menu bar, system menu or context menu is open. */
const IN_MENU = 4 | 8 | 16

const codeOf = (key: string) => KEY_CODES[key] ?? key.toUpperCase().charCodeAt(0)

export function createWindowsInjector(): KeyInjector {
  const calls = windowsCalls()

  function keyInputs(codes: number[], flags: number): Buffer[] {
    // The scan codes depend on the layout, which each program has for itself.
    const thread = calls.getWindowThreadProcessId(calls.getForegroundWindow(), [0])
    const layout = calls.getKeyboardLayout(thread)
    return codes.map((code) => {
      const scanCode = calls.mapVirtualKey(code, TO_SCAN_CODE, layout)
      return keyInput(code, scanCode, EXTENDED.includes(code) ? flags | IS_EXTENDED : flags)
    })
  }

  const press = (codes: number[]) => keyInputs(codes, 0)
  const release = (codes: number[]) => keyInputs(codes, IS_RELEASE)
  const tapOf = (code: number) => [...press([code]), ...release([code])]
  const isHeld = (code: number) => calls.getAsyncKeyState(code) < 0

  function send(inputs: Buffer[]): void {
    const sent = calls.sendInput(inputs.length, Buffer.concat(inputs), INPUT_SIZE)
    if (!sent) throw new Error(`Windows refused the keys (error ${calls.getLastError()}).`)
  }

  function isMenuOpen(): boolean {
    const info = Buffer.alloc(THREAD_INFO_SIZE)
    info.writeUInt32LE(THREAD_INFO_SIZE)
    calls.getGuiThreadInfo(0, info)
    return (info.readUInt32LE(4) & IN_MENU) !== 0
  }

  return {
    tap(key, modifiers) {
      const code = codeOf(key)
      if (!modifiers.length) return send(tapOf(code))
      const chord = modifiers.map(codeOf)
      // An open menu would swallow a shortcut. Alt closes it.
      const closeMenu = isMenuOpen() ? tapOf(codeOf('alt')) : []
      // The user may still hold a hotkey, and its key repeats. If its modifiers stayed up, it would type its letter. If it
      // went up itself, the hotkey would seem to be pressed again.
      const held = MODIFIERS.filter(isHeld)
      const mask = held.length ? tapOf(NO_KEY) : []
      send([
        ...mask,
        ...release(held),
        ...closeMenu,
        ...press([...chord, code]),
        ...release(isHeld(code) ? chord : [code, ...chord]),
        ...press(held),
        ...mask,
      ])
    },
    type(text) {
      const units = text.split('').map((unit) => unit.charCodeAt(0))
      send(units.flatMap((unit) => [IS_CHARACTER, IS_CHARACTER | IS_RELEASE].map((flags) => keyInput(0, unit, flags))))
    },
  }
}

/** The system's record of a key event: its kind, the key's two codes and its flags. The rest stays zero. */
function keyInput(code: number, scanCode: number, flags: number): Buffer {
  const input = Buffer.alloc(INPUT_SIZE)
  input.writeUInt32LE(INPUT_KEYBOARD, 0)
  input.writeUInt16LE(code, 8)
  input.writeUInt16LE(scanCode, 10)
  input.writeUInt32LE(flags, 12)
  return input
}
