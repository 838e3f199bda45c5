/*
 * Pins the text in which a stored hotkey is shown on each platform.
 */
import { expect, it } from 'vitest'
import { MAC_PROMPT_CHORD_TOKEN } from '../../../shared/hotkeys'
import { formatHotkeyGlyphs } from './hotkeyGlyphs'

// A row holds the stored hotkey, its macOS text and its text elsewhere. `Control` and `Ctrl` must
// end up as one name per platform, whichever was stored.
it.each([
  ['CommandOrControl+Shift+K', '⌘+⇧+K', 'Ctrl+Shift+K'],
  ['Control+Alt+Space', 'Control+⌥+Space', 'Ctrl+Alt+Space'],
  ['Option+Space', '⌥+Space', 'Alt+Space'],
  ['Command+Shift+V', '⌘+⇧+V', 'Super+Shift+V'],
  ['Ctrl+Tab', 'Control+Tab', 'Ctrl+Tab'],
  [MAC_PROMPT_CHORD_TOKEN, 'Control+Option', 'Control+Alt+C'],
])('names the keys that trigger %s: %s on macOS, %s elsewhere', (hotkey, onMac, elsewhere) => {
  expect(formatHotkeyGlyphs(hotkey, 'mac')).toBe(onMac)
  expect(formatHotkeyGlyphs(hotkey, 'windows')).toBe(elsewhere)
})
