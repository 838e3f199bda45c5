/*
 * Checks the names of keys on both systems and in three languages. The system is passed as an
 * argument, so both columns can be tested on one machine, while the language comes from the shared
 * i18next instance that is set up again before each test.
 */
import i18next from 'i18next'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import { MAC_PROMPT_CHORD_TOKEN } from '../../shared/hotkeys'
import { hotkeyText } from './hotkeyText'
import { setupUiTranslations } from './uiLanguage'
import { uiTranslations } from './uiTranslations'

beforeEach(() => {
  openTestPage()
  vi.stubGlobal('navigator', { language: 'en-GB' })
  vi.stubGlobal('document', { documentElement: {} })
  setupUiTranslations(uiTranslations)
})
afterEach(() => vi.unstubAllGlobals())

// Covers spaces around the plus sign, a lower-case letter, the chord token, which reads the same
// on both systems, and an empty hotkey.
it.each([
  ['CommandOrControl+Shift+K', '⌘+⇧+K', 'Ctrl+Shift+K'],
  ['Control + Alt+Space', 'Control+⌥+Space', 'Ctrl+Alt+Space'],
  ['Option+Tab', '⌥+Tab', 'Alt+Tab'],
  ['Ctrl+Super+f', 'Control+⌘+F', 'Ctrl+Win+F'],
  [MAC_PROMPT_CHORD_TOKEN, 'Control+Option', 'Control+Option'],
  ['', '', ''],
])('%s reads %s on macOS and %s elsewhere', (hotkey, onMac, elsewhere) => {
  expect([hotkeyText(hotkey, true), hotkeyText(hotkey, false)]).toEqual([onMac, elsewhere])
})

it.each([
  ['de', 'Strg+Umschalt+Leertaste', 'Control+⇧+Leertaste'],
  ['fr', 'Ctrl+Maj+Espace', 'Control+⇧+Espace'],
])('names the keys as a keyboard does in %s', async (language, elsewhere, onMac) => {
  await i18next.changeLanguage(language)
  expect(hotkeyText('Control+Shift+Space', false)).toBe(elsewhere)
  expect(hotkeyText('Control+Shift+Space', true)).toBe(onMac)
})
