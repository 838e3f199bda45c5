/** How a hotkey reads on this system and in the language of the interface. */
import i18next from 'i18next'
import { isMacPromptChordHotkey } from '../../shared/hotkeys'
import { isMac } from '../../shared/operatingSystem'

/**
 * Taken from the English file, so a key name that is missing there does not compile.
 */
type TranslatedKey = keyof typeof import('./en/common.json')['keys']

/** The signs printed on a Mac's keyboard. */
const ON_MAC = new Map([
  ['CommandOrControl', '⌘'],
  ['Command', '⌘'],
  ['Super', '⌘'],
  ['Alt', '⌥'],
  ['Option', '⌥'],
  ['Shift', '⇧'],
  ['Control', 'Control'],
  ['Ctrl', 'Control'],
])

/**
 * Holds only names that differ from the key's own and need no translation. "Alt" is absent because
 * it passes through keyName unchanged.
 */
const ELSEWHERE = new Map([
  ['Option', 'Alt'],
  ['Command', 'Win'],
  ['Super', 'Win'],
])

const TRANSLATED = new Map<string, TranslatedKey>([
  ['CommandOrControl', 'control'],
  ['Control', 'control'],
  ['Ctrl', 'control'],
  ['Shift', 'shift'],
  ['Space', 'space'],
  ['Escape', 'escape'],
  ['Esc', 'escape'],
  ['Enter', 'enter'],
  ['Return', 'enter'],
  ['Backspace', 'backspace'],
  ['Delete', 'delete'],
  ['Insert', 'insert'],
  ['Home', 'home'],
  ['End', 'end'],
  ['PageUp', 'pageUp'],
  ['PageDown', 'pageDown'],
  ['PrintScreen', 'printScreen'],
  ['Up', 'up'],
  ['Down', 'down'],
  ['Left', 'left'],
  ['Right', 'right'],
])

/** The name of each key, such as "Ctrl" and "Space". */
export function hotkeyKeys(hotkey: string, onMac = isMac): string[] {
  // The chord is a token and not a list of keys, so it must be caught before the split.
  if (isMacPromptChordHotkey(hotkey)) return ['Control', 'Option']
  // Empty parts are dropped, so an empty hotkey gives an empty list.
  return hotkey.split('+').flatMap((part) => {
    const key = part.trim()
    return key ? keyName(key, onMac) : []
  })
}

export const hotkeyText = (hotkey: string, onMac = isMac): string => hotkeyKeys(hotkey, onMac).join('+')

function keyName(key: string, onMac: boolean): string {
  // The system's own names win over the translations: "Shift" is "⇧" on a Mac in German too, and
  // "Umschalt" elsewhere.
  const name = (onMac ? ON_MAC : ELSEWHERE).get(key)
  if (name) return name
  const translated = TRANSLATED.get(key)
  if (translated) return i18next.t(`common:keys.${translated}`)
  // A single character or a code such as "KeyA" becomes one capital letter, "A"; longer names such
  // as "F5" stay as they are.
  return /^(Key)?.$/.test(key) ? key.slice(-1).toUpperCase() : key
}
