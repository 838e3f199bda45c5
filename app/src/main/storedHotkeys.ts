import { DEFAULT_HOTKEYS, type HotkeyName, readHotkey } from '../shared/hotkeys'
import { settingsStore } from './settingsStore'

/** The hotkey as the user chose it, else this system's default. */
export function readStoredHotkey(name: HotkeyName): string {
  const stored = settingsStore.get(name)
  return readHotkey(name, isBlank(stored) ? undefined : stored)
}

/** Stores under its present name, or with its present default, what earlier versions stored otherwise. */
export function migrateStoredHotkeys(): void {
  const legacyPromptHotkey = settingsStore.get('pauseHotkey')
  if (isBlank(settingsStore.get('promptHotkey')) && !isBlank(legacyPromptHotkey)) {
    settingsStore.set('promptHotkey', legacyPromptHotkey)
    settingsStore.delete('pauseHotkey')
  }
  if (process.platform === 'darwin' && readStoredHotkey('pasteLatestHotkey') === DEFAULT_HOTKEYS.pasteLatestHotkey) {
    settingsStore.set('pasteLatestHotkey', DEFAULT_HOTKEYS.pasteLatestHotkey)
  }
}

const isBlank = (value: unknown) => typeof value !== 'string' || !value.trim()
