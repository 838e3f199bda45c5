import { isMac, isWindows } from './operatingSystem'

/** The keys of the six global hotkeys in the main settings. */
export type HotkeyName = keyof typeof onWindows

/**
 * Represents Control and Option pressed together. It cannot be registered as a hotkey, so the key listener detects it.
 */
export const MAC_PROMPT_CHORD_TOKEN = '__MAC_CONTROL_OPTION__'
export const isMacPromptChordHotkey = (hotkey: unknown) => hotkey === MAC_PROMPT_CHORD_TOKEN

/**
 * Why a hotkey is not registered: another program has it, it cannot be a hotkey (an earlier version stored it), or it types a
 * character on one of the user's keyboards.
 */
export type HotkeyRefusal = 'unavailable' | 'unsupported' | { character: string }

const onWindows = {
  recordHotkey: 'Control+Space',
  cancelHotkey: 'Control+Alt+Space',
  promptHotkey: 'Control+Alt+C',
  regenerateHotkey: 'Control+Tab',
  pasteLatestHotkey: 'Control+Alt+V',
  // No Alt: modifiers are released before the selection is copied, and an Alt release looks like a dictation tap.
  addToGlossaryHotkey: 'Control+G',
}

const onMac: typeof onWindows = {
  recordHotkey: 'Option+Space',
  cancelHotkey: 'Option+Escape',
  promptHotkey: MAC_PROMPT_CHORD_TOKEN,
  regenerateHotkey: 'Option+Tab',
  pasteLatestHotkey: 'Command+Shift+V',
  addToGlossaryHotkey: 'Command+Option+G',
}

/** Window managers already use Alt with Space, Escape and Tab. */
const onLinux: typeof onWindows = {
  ...onWindows,
  regenerateHotkey: 'Control+Alt+R',
  pasteLatestHotkey: 'Super+Shift+V',
  addToGlossaryHotkey: 'Super+Alt+G',
}

export const DEFAULT_HOTKEYS = isWindows ? onWindows : isMac ? onMac : onLinux

/**
 * Resolves a stored hotkey. An outdated default, or a value that cannot work on this system, yields the current
 * default.
 */
export function readHotkey(name: HotkeyName, stored: unknown): string {
  const isOutdated =
    (name === 'promptHotkey' && isMacPromptChordHotkey(stored) && !isMac) ||
    (name === 'pasteLatestHotkey' && stored === 'Control+Shift+V' && isMac)
  return typeof stored === 'string' && stored && !isOutdated ? stored : DEFAULT_HOTKEYS[name]
}

const MODIFIERS = new Set('CommandOrControl Command Control Ctrl Alt Option Shift Super'.split(' '))
const NAMED_KEYS = new Set([
  ...'Space Tab Escape Esc Enter Return Backspace Delete Insert Home End PageUp PageDown Up Down Left Right'.split(' '),
  ...'CapsLock NumLock PrintScreen ScrollLock Pause'.split(' '),
  ...Array.from({ length: 24 }, (_, index) => `F${index + 1}`),
])

/** At least one modifier and exactly one other key. */
export function isValidHotkey(hotkey: unknown): boolean {
  if (typeof hotkey !== 'string') return false
  if (isMacPromptChordHotkey(hotkey)) return true
  const parts = hotkey.split('+').map((part) => part.trim())
  const keys = parts.filter((part) => part && !MODIFIERS.has(part))
  const [key = ''] = keys
  return (
    keys.length === 1 && (/^[a-z\d]$/i.test(key) || NAMED_KEYS.has(key)) && parts.some((part) => MODIFIERS.has(part))
  )
}
