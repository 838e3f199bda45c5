import { type HotkeyName, readHotkey } from '../../shared/hotkeys'
import { settingsStore } from '../settingsStore'
import { findTypedCharacter } from './keyboardLayouts'

/** The user's hotkey, or the platform default. */
export function readStoredHotkey(name: HotkeyName): string {
  const stored = settingsStore.get(name)
  return readHotkey(name, isBlank(stored) ? undefined : stored)
}

/** The character that nobody could type any more if this hotkey was registered. Undefined if there is none. */
export function findLostCharacter(name: HotkeyName, accelerator: string): string | undefined {
  const character = findTypedCharacter(accelerator)
  // The cancel hotkey may take a space, since it is then registered only during a recording.
  return name === 'cancelHotkey' && !character?.trim() ? undefined : character
}

/** If storing fails (a full disk), the hotkey still works until the next start. */
export function storeHotkey(name: HotkeyName, accelerator: string): boolean {
  try {
    settingsStore.set(name, accelerator)
    return true
  } catch (error) {
    console.warn(`The hotkey ${accelerator} could not be stored:`, error)
    return false
  }
}

/** Migrates a key name and a default that earlier versions stored. */
export function migrateStoredHotkeys(): void {
  const legacyPromptHotkey = settingsStore.get('pauseHotkey')
  if (isBlank(settingsStore.getStored('promptHotkey')) && !isBlank(legacyPromptHotkey)) {
    if (storeHotkey('promptHotkey', legacyPromptHotkey)) settingsStore.delete('pauseHotkey')
  }
  // Read in this order: the file may become readable in between, and a default must not overwrite its value.
  const stored = settingsStore.getStored('pasteLatestHotkey')
  const pasteLatest = readStoredHotkey('pasteLatestHotkey')
  if (process.platform === 'darwin' && pasteLatest !== stored) storeHotkey('pasteLatestHotkey', pasteLatest)
}

const isBlank = (value: unknown) => typeof value !== 'string' || !value.trim()
