/**
 * Sends keys on Windows. A chord is one call, so that the user's own keys cannot come between its keys. Each key has its
 * scan code too, because Remote Desktop and its like pass nothing else on.
 */
import type { KeyInjector } from './keyInjectors'
import { windowsCalls } from './windowsCalls'

/** Virtual key codes. A modifier's left key comes first. Letters and digits are their own codes. */
const KEY_CODES: Record<string, number[]> = {
  control: [0xa2, 0xa3],
  shift: [0xa0, 0xa1],
  alt: [0xa4, 0xa5],
  command: [0x5b, 0x5c],
  insert: [0x2d],
}
/** Keys whose scan code belongs to an older key as well: the right modifiers, both Windows keys and Insert. */
const EXTENDED = [0xa1, 0xa3, 0xa5, 0x5b, 0x5c, 0x2d]
/** Releasing one of these opens a menu unless another key was pressed meanwhile. */
const MENU_KEYS = ['alt', 'command']

const IS_EXTENDED = 1
const IS_RELEASE = 2
const IS_CHARACTER = 4
const TO_SCAN_CODE = 0
const INPUT_SIZE = 40
const INPUT_KEYBOARD = 1
const THREAD_INFO_SIZE = 72
/** A menu bar, system menu or context menu is open. */
const IN_MENU = 4 | 8 | 16

const codeOf = (key: string) => KEY_CODES[key]?.[0] ?? key.toUpperCase().charCodeAt(0)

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

  const chord = (codes: number[]) => [...keyInputs(codes, 0), ...keyInputs(codes.toReversed(), IS_RELEASE)]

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
      // An open menu would swallow a shortcut. Alt closes it.
      const closeMenu = modifiers.length && isMenuOpen() ? chord([codeOf('alt')]) : []
      send([...closeMenu, ...chord([...modifiers, key].map(codeOf))])
    },
    release(modifier) {
      const held = (KEY_CODES[modifier] ?? []).filter((code) => calls.getAsyncKeyState(code) < 0)
      if (!held.length) return false
      send([...(MENU_KEYS.includes(modifier) ? chord([codeOf('control')]) : []), ...keyInputs(held, IS_RELEASE)])
      return true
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
