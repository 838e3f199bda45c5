import { isValidHotkey } from './hotkeys'
import { isMac } from './operatingSystem'

/** Why these keys cannot be the hotkey of an action, if they cannot. `hotkeys` are those of all actions. */
export function findHotkeyProblem<Action extends string>(
  action: Action,
  keys: string,
  hotkeys: Record<Action, string>,
): 'unsupported' | 'copyPaste' | { takenBy: Action } | undefined {
  if (!isValidHotkey(keys)) return 'unsupported'
  if (isCopyOrPaste(keys, isMac)) return 'copyPaste'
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

/** Vudedir presses these itself, to read a selection and to insert text. */
export const isCopyOrPaste = (hotkey: string, onMac: boolean): boolean =>
  ['C', 'V'].some((key) => isSameHotkey(`CommandOrControl+${key}`, hotkey, onMac))
