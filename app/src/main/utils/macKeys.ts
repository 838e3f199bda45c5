/** Sends keys on macOS. */
import type { KeyInjector } from './keyInjectors'
import { macCalls } from './macCalls'

/** The code of the left key, and its flag in the events of keys that are pressed with it. */
const MODIFIERS = {
  shift: { code: 56, flag: 0x20000 },
  control: { code: 59, flag: 0x40000 },
  alt: { code: 58, flag: 0x80000 },
  command: { code: 55, flag: 0x100000 },
}
/** A code names a place on the keyboard. This is where most layouts have the keys of Copy and Paste. */
const USUAL_CODES: Record<string, number> = { c: 8, v: 9 }
const ALL_CODES = Array.from({ length: 128 }, (_, code) => code)

const TO_THE_SESSION = 1
const KEY_DOWN = 0
const WITH_COMMAND = 1
const NO_DEAD_KEYS = 1
const LONGEST_TEXT = 4

const modifierNamed = (name: string) => MODIFIERS[name as keyof typeof MODIFIERS]

export function createMacInjector(): KeyInjector {
  const calls = macCalls()

  /** The flags count instead of the modifiers that the user holds. */
  function send(code: number, isDown: boolean, flags: number): void {
    const event = calls.createKeyEvent(null, code, isDown)
    if (!event) throw new Error('macOS created no key event.')
    calls.setEventFlags(event, flags)
    calls.postEvent(TO_THE_SESSION, event)
    calls.release(event)
  }

  /** The key of this letter while Command is held. Some layouts, such as "Dvorak – QWERTY ⌘", change their letters then. */
  function findCode(letter: string): number | undefined {
    const source = calls.copyKeyboardLayout()
    if (!source) return undefined
    // Input methods, such as those for Japanese, may have no layout data.
    const data = calls.getInputSourceProperty(source, calls.layoutDataName)
    const layout = data && calls.getBytes(data)
    const code = layout ? ALL_CODES.find((candidate) => textOf(candidate, layout) === letter) : undefined
    calls.release(source)
    return code
  }

  function textOf(code: number, layout: unknown): string {
    const text = Buffer.alloc(2 * LONGEST_TEXT)
    const length = [0]
    const keyboard = calls.getKeyboardType()
    calls.translateKey(layout, code, KEY_DOWN, WITH_COMMAND, keyboard, NO_DEAD_KEYS, [0], LONGEST_TEXT, length, text)
    return text.toString('utf16le', 0, 2 * (length[0] ?? 0))
  }

  const release = (modifier: string) => send(modifierNamed(modifier).code, false, 0)

  return {
    tap(key, modifiers) {
      const code = findCode(key) ?? USUAL_CODES[key]
      if (code === undefined) throw new Error(`No key types "${key}".`)
      const held = modifiers.map(modifierNamed)
      const flags = held.reduce((sum, { flag }) => sum | flag, 0)
      try {
        for (const modifier of held) send(modifier.code, true, flags)
        send(code, true, flags)
        send(code, false, flags)
      } finally {
        // A modifier that stayed down would turn the next click into a Command+click.
        modifiers.forEach(release)
      }
    },
    release,
  }
}
