/*
 * Turns a stored shortcut into the label for the quick start, by giving nameHotkeyKeys its own
 * table of key names.
 */
import { isMac } from '../../../shared/operatingSystem'
import { type KeyNames, nameHotkeyKeys } from '../../microphone/formatHotkeyLabel'

/**
 * Each pair holds the Mac name first.
 */
const NAMES: KeyNames = {
  CommandOrControl: ['⌘', 'Ctrl'],
  Ctrl: ['Control', 'Ctrl'],
  Command: ['⌘', '⌘'],
  Control: ['Control', 'Ctrl'],
  Alt: ['⌥', 'Alt'],
  Option: ['⌥', 'Alt'],
  Shift: ['⇧', 'Shift'],
  Super: ['⌘', 'Win'],
  Meta: ['⌘', 'Win'],
}

/** "Control+KeyD" reads "Ctrl + D". */
export const formatQuickStartHotkey = (shortcut: string, onMac = isMac): string =>
  nameHotkeyKeys(shortcut, NAMES, onMac).join(' + ')
