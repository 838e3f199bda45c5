import { isValidHotkey } from './hotkeys'
import { isMac } from './operatingSystem'

/** Why these keys cannot be the hotkey of an action, if they cannot. `hotkeys` are those of all actions. */
export function findHotkeyProblem<Action extends string>(
  action: Action,
  keys: string,
  hotkeys: Record<Action, string>,
): 'unsupported' | 'editing' | 'typing' | { takenBy: Action } | undefined {
  if (!isValidHotkey(keys)) return 'unsupported'
  if (isEditing(keys, isMac)) return 'editing'
  if (isTyping(keys, isMac)) return 'typing'
  const owner = (Object.keys(hotkeys) as Action[]).find(
    (other) => other !== action && isSameHotkey(hotkeys[other], keys, isMac),
  )
  return owner && { takenBy: owner }
}

export function isSameHotkey(one: string, other: string, onMac: boolean): boolean {
  const aliases = new Map([
    ['Option', 'Alt'],
    ['Ctrl', 'Control'],
    ['CommandOrControl', onMac ? 'Command' : 'Control'],
  ])
  const normalize = (hotkey: string) =>
    String(
      hotkey
        .split('+')
        .map((part) => aliases.get(part) ?? part)
        .sort(),
    )
  return normalize(one) === normalize(other)
}

/** Select all, copy, save, paste, cut, undo and redo. */
const EDITING_KEYS = ['A', 'C', 'S', 'V', 'X', 'Z', 'Y', 'Shift+Z']

/** Every program needs these. Vudedir too: it presses copy and paste to read a selection and to insert text. */
export const isEditing = (hotkey: string, onMac: boolean): boolean =>
  EDITING_KEYS.some((keys) => isSameHotkey(`CommandOrControl+${keys}`, hotkey, onMac))

/**
 * On every keyboard, these type a character that the hotkey would keep from all programs. What AltGr types depends on the
 * keyboard, so the main process finds that out as it registers the hotkey.
 */
export const isTyping = (hotkey: string, onMac: boolean): boolean =>
  hotkey === 'Shift+Space' || (onMac ? /^((Alt|Option|Shift)\+)+[A-Z\d]$/ : /^Shift\+[A-Z\d]$/).test(hotkey)
