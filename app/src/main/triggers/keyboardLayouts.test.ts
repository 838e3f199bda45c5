import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { restorePlatform, runOn } from '../../../testing/platform'
import { findTypedCharacter, isAnyKeyHeld, watchKeyboardLayouts } from './keyboardLayouts'

/** What Windows answers for each keyboard. "ˇ" is a dead key. */
const KEYBOARDS = {
  american: { '+C': 'c', 'Shift+C': 'C', 'Control+C': '\u0003', 'Control+ ': ' ' },
  polish: { 'Control+Alt+C': 'ć', 'Shift+Control+Alt+C': 'Ć', 'Control+Alt+ ': ' ' },
  czech: { 'Control+Alt+V': '@', 'Control+Alt+2': 'ˇ' },
}
const NAMES = Object.keys(KEYBOARDS) as (keyof typeof KEYBOARDS)[]
let installed: typeof NAMES
let down: number

vi.mock('../utils/windowsCalls', () => ({
  windowsCalls: () => ({
    getKeyboardLayoutList(_capacity: number, layouts: BigInt64Array | null) {
      layouts?.set(installed.map((name) => BigInt(NAMES.indexOf(name))))
      return installed.length
    },
    getAsyncKeyState: (key: number) => (key === down ? -32768 : 1),
    toUnicode(key: number, _scanCode: number, held: Buffer, text: Buffer, ...[, , layout]: [number, number, bigint]) {
      const modifiers = ['Shift', 'Control', 'Alt'].filter((_name, index) => held[0x10 + index])
      const keyboard: Record<string, string> = KEYBOARDS[NAMES[Number(layout)] ?? 'american']
      const typed = keyboard[`${modifiers.join('+')}+${String.fromCharCode(key)}`] ?? ''
      text.write(typed, 'utf16le')
      return typed === 'ˇ' ? -1 : typed.length
    },
  }),
}))

beforeEach(() => runOn('win32'))
afterEach(() => {
  restorePlatform()
  vi.useRealTimers()
})

it.each([
  ['Control+Alt+C', 'ć'],
  ['Ctrl+Option+Shift+c', 'Ć'],
  ['Control+Alt+V', '@'],
  ['Control+Alt+2', 'ˇ'],
  ['Control+Alt+Space', ' '],
  ['Shift+C', undefined],
  ['Control+Alt+K', undefined],
  ['Control+C', undefined],
  ['Control+Space', undefined],
  ['Control+Alt+Super+C', undefined],
  ['Control+Alt+Tab', undefined],
])('with American, Polish and Czech keyboards, %s types %s', (hotkey, character) => {
  installed = NAMES
  expect(findTypedCharacter(hotkey)).toBe(character)
})

it('only the keyboards that the user has count', () => {
  installed = ['american']
  expect(findTypedCharacter('Control+Alt+C')).toBeUndefined()
})

it.each([
  ['Space', 0x20, true],
  ['Alt', 0x12, true],
  ['Shift', 0x10, false],
])('knows whether Ctrl+Alt+Space is still held while %s is down', (_name, key, expected) => {
  down = key
  expect(isAnyKeyHeld('Control+Alt+Space')).toBe(expected)
})

it('reports an added keyboard once', () => {
  vi.useFakeTimers()
  installed = ['american', 'czech']
  const onChange = vi.fn()
  const stop = watchKeyboardLayouts(onChange)
  // Windows lists the keyboard in use first.
  installed = ['czech', 'american']
  vi.advanceTimersByTime(5000)
  expect(onChange).not.toHaveBeenCalled()
  installed = ['czech', 'american', 'polish']
  vi.advanceTimersByTime(5000)
  expect(onChange).toHaveBeenCalledOnce()
  stop()
  installed = ['czech']
  vi.advanceTimersByTime(5000)
  expect(onChange).toHaveBeenCalledOnce()
})
