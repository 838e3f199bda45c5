/*
 * Checks the labels for both platforms on any machine by passing the platform as an argument,
 * including spaces around the plus, unlisted lower-case names and an empty accelerator.
 */
import { expect, it } from 'vitest'
import { formatHotkeyLabel } from './formatHotkeyLabel'

it.each([
  ['CommandOrControl+Shift+KeyR', 'Cmd+Shift+R', 'Ctrl+Shift+R'],
  ['Control + Space', 'Ctrl+Space', 'Ctrl+Space'],
  ['Option+Tab', 'Option+Tab', 'Alt+Tab'],
  ['Super+d', 'Cmd+D', 'Win+D'],
  ['alt+x', 'alt+X', 'alt+X'],
  ['', '', ''],
])('%s is shown as %s on macOS and %s elsewhere', (accelerator, onMac, elsewhere) => {
  expect([formatHotkeyLabel(accelerator, true), formatHotkeyLabel(accelerator, false)]).toEqual([onMac, elsewhere])
})
