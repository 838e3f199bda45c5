/*
 * Turns the key names in a stored hotkey into the text for the user's platform, by looking each
 * one up in a table per platform.
 */
import { MAC_PROMPT_CHORD_TOKEN } from '../../../shared/hotkeys'
import { isMac } from '../../../shared/operatingSystem'

export type UiPlatform = 'mac' | 'windows'

export const detectUiPlatform = (): UiPlatform => (isMac ? 'mac' : 'windows')

const GLYPHS: Record<UiPlatform, Record<string, string>> = {
  mac: { CommandOrControl: '⌘', CmdOrCtrl: '⌘', Command: '⌘', Ctrl: 'Control', Alt: '⌥', Option: '⌥', Shift: '⇧' },
  // Also used on Linux.
  windows: { CommandOrControl: 'Ctrl', CmdOrCtrl: 'Ctrl', Command: 'Super', Control: 'Ctrl', Option: 'Alt' },
}

/** A stored hotkey as it reads in a sentence: "⌘+⇧+V". */
export function formatHotkeyGlyphs(hotkey: string, platform: UiPlatform): string {
  // Returned before the replacement below, which would rewrite these texts too, for example
  // `Control+Option` into `Control+⌥`.
  if (hotkey === MAC_PROMPT_CHORD_TOKEN) return platform === 'mac' ? 'Control+Option' : 'Control+Alt+C'
  // The longer name must come first in the pattern: with `Command` ahead of it, `CommandOrControl`
  // would turn into `⌘OrControl` on a Mac. A name without an entry, such as `Shift` on Windows,
  // stays as it is.
  return hotkey.replace(
    /CommandOrControl|CmdOrCtrl|Command|Control|Ctrl|Alt|Option|Shift/g,
    (name) => GLYPHS[platform][name] ?? name,
  )
}
