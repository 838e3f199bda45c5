import { expect, it } from 'vitest'
import { isCopyOrPaste, isSameHotkey } from './hotkeyProblem'

it('recognises one shortcut under two spellings', () => {
  expect(isSameHotkey('Command+Option+G', 'Alt+CommandOrControl+G', true)).toBe(true)
  expect(isSameHotkey('Control+G', 'CommandOrControl+G', true)).toBe(false)
})

it.each([
  ['Control+V', [true, false]],
  ['Control+C', [true, false]],
  ['Command+V', [false, true]],
  ['Control+Z', [false, false]],
  ['Control+Shift+V', [false, false]],
])('%s copies or pastes on Windows and on macOS: %j', (hotkey, expected) => {
  expect([false, true].map((onMac) => isCopyOrPaste(hotkey, onMac))).toEqual(expected)
})
