import { type HotkeyName, readHotkey } from '../../shared/hotkeys'
import { settingsStore } from '../settingsStore'

/** The hotkey as the user chose it, else this system's default. */
export function readStoredHotkey(name: HotkeyName): string {
  const stored = settingsStore.get(name)
  return readHotkey(name, isBlank(stored) ? undefined : stored)
}

/** A hotkey works also when the disk is full; it is only forgotten at the next start. */
export function storeHotkey(name: HotkeyName, accelerator: string): boolean {
  try {
    settingsStore.set(name, accelerator)
    return true
  } catch (error) {
    console.warn(`The hotkey ${accelerator} could not be stored:`, error)
    return false
  }
}

/** Stores under its present name, or with its present default, what earlier versions stored otherwise. */
export function migrateStoredHotkeys(): void {
  const legacyPromptHotkey = settingsStore.get('pauseHotkey')
  if (isBlank(settingsStore.getStored('promptHotkey')) && !isBlank(legacyPromptHotkey)) {
    if (storeHotkey('promptHotkey', legacyPromptHotkey)) settingsStore.delete('pauseHotkey')
  }
  // In this order: the file may become readable in between, and a default must not replace what it holds.
  const stored = settingsStore.getStored('pasteLatestHotkey')
  const pasteLatest = readStoredHotkey('pasteLatestHotkey')
  if (process.platform === 'darwin' && pasteLatest !== stored) storeHotkey('pasteLatestHotkey', pasteLatest)
}

const isBlank = (value: unknown) => typeof value !== 'string' || !value.trim()
