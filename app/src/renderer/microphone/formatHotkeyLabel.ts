/*
 * Turns a stored accelerator into a readable label by splitting it at the plus signs, naming each
 * key for the platform and joining the names again.
 */
import { isMac } from '../../shared/operatingSystem'

export type KeyNames = Record<string, [onMac: string, elsewhere: string]>

const NAMES: KeyNames = {
  CommandOrControl: ['Cmd', 'Ctrl'],
  Command: ['Cmd', 'Cmd'],
  Control: ['Ctrl', 'Ctrl'],
  Alt: ['Option', 'Alt'],
  Option: ['Option', 'Alt'],
  Super: ['Cmd', 'Win'],
  Meta: ['Cmd', 'Win'],
}

/** Formats a stored accelerator for display. */
export const formatHotkeyLabel = (accelerator: string, onMac = isMac): string =>
  nameHotkeyKeys(accelerator, NAMES, onMac).join('+')

export function nameHotkeyKeys(accelerator: string, names: KeyNames, onMac: boolean): string[] {
  const keys = accelerator.split('+').map((key) => key.trim())
  // Empty parts are dropped, so an empty accelerator gives an empty list. The lookup is
  // case-sensitive: "alt" is not found and stays as it is.
  return keys.filter(Boolean).map((key) => names[key]?.[onMac ? 0 : 1] ?? keyName(key))
}

/**
 * "KeyR" becomes "R" and "d" becomes "D", while longer names such as "Tab" are kept.
 */
const keyName = (key: string) => (/^(Key)?.$/.test(key) ? key.slice(-1).toUpperCase() : key)
