/*
 * Checks how shortcuts read on a Mac and elsewhere, passing the platform explicitly so that the
 * result does not depend on the machine.
 */
import { expect, it } from 'vitest'
import { formatQuickStartHotkey } from './formatQuickStartHotkey'

it.each([
  ['CommandOrControl+Shift+KeyD', '⌘ + ⇧ + D', 'Ctrl + Shift + D'],
  ['Option + Space', '⌥ + Space', 'Alt + Space'],
  ['Ctrl+Super+f', 'Control + ⌘ + F', 'Ctrl + Win + F'],
])('%s reads %s on a Mac and %s elsewhere', (shortcut, onMac, elsewhere) => {
  expect([formatQuickStartHotkey(shortcut, true), formatQuickStartHotkey(shortcut, false)]).toEqual([onMac, elsewhere])
})
