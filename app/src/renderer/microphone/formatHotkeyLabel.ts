import { isMac } from '../../shared/operatingSystem'

const NAMES: Record<string, [onMac: string, elsewhere: string]> = {
  CommandOrControl: ['Cmd', 'Ctrl'],
  Command: ['Cmd', 'Cmd'],
  Control: ['Ctrl', 'Ctrl'],
  Alt: ['Option', 'Alt'],
  Option: ['Option', 'Alt'],
  Super: ['Cmd', 'Win'],
  Meta: ['Cmd', 'Win'],
}

/** A stored hotkey as people call it. */
export function formatHotkeyLabel(accelerator: string, onMac = isMac): string {
  const keys = accelerator.split('+').map((key) => key.trim())
  return keys
    .filter(Boolean)
    .map((key) => NAMES[key]?.[onMac ? 0 : 1] ?? keyName(key))
    .join('+')
}

const keyName = (key: string) => (/^(Key)?.$/.test(key) ? key.slice(-1).toUpperCase() : key)
