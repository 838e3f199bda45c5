import { expect, it } from 'vitest'
import { isEditing, isSameHotkey, isTyping } from './hotkeyProblem'

it('recognises one shortcut under two spellings', () => {
  expect(isSameHotkey('Command+Option+G', 'Alt+CommandOrControl+G', true)).toBe(true)
  expect(isSameHotkey('Control+G', 'CommandOrControl+G', true)).toBe(false)
})

it.each([
  ['Control+V', [true, false]],
  ['Control+C', [true, false]],
  ['Command+V', [false, true]],
  ['Control+Z', [true, false]],
  ['Shift+Command+Z', [false, true]],
  ['Control+Shift+V', [false, false]],
])('%s is needed for editing on Windows and on macOS: %j', (hotkey, expected) => {
  expect([false, true].map((onMac) => isEditing(hotkey, onMac))).toEqual(expected)
})

it.each([
  ['Shift+K', [true, true]],
  ['Alt+Shift+2', [false, true]],
  ['Shift+Space', [true, true]],
  ['Alt+Space', [false, false]],
  ['Control+Alt+K', [false, false]],
])('%s types a character on every keyboard on Windows and on macOS: %j', (hotkey, expected) => {
  expect([false, true].map((onMac) => isTyping(hotkey, onMac))).toEqual(expected)
})
