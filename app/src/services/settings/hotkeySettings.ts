/*
 * Reads and saves the hotkeys that the main process stores. A read fetches the raw value and
 * passes it through `readHotkey`, which puts the platform's default in place of an unusable one.
 * The prompt hotkey has its own getter, because its value may still be under an older key.
 */
import { DEFAULT_HOTKEYS, type HotkeyName, readHotkey } from '../../shared/hotkeys'
import { readMainSetting } from '../../shared/mainSettings'
import { getStoredMainSetting, mainSetting } from './mainSetting'

export { isMacPromptChordHotkey, isValidHotkey, MAC_PROMPT_CHORD_TOKEN } from '../../shared/hotkeys'

export const {
  recordHotkey: DEFAULT_RECORD_HOTKEY,
  cancelHotkey: DEFAULT_CANCEL_HOTKEY,
  promptHotkey: DEFAULT_PROMPT_HOTKEY,
  regenerateHotkey: DEFAULT_REGENERATE_HOTKEY,
  pasteLatestHotkey: DEFAULT_PASTE_LATEST_HOTKEY,
  addToGlossaryHotkey: DEFAULT_ADD_TO_GLOSSARY_HOTKEY,
} = DEFAULT_HOTKEYS

const hotkey = (name: HotkeyName) => ({
  get: async () => readHotkey(name, await getStoredMainSetting(name)),
  save: mainSetting(name).save,
})

export const { get: getRecordHotkey, save: saveRecordHotkey } = hotkey('recordHotkey')
export const { get: getCancelHotkey, save: saveCancelHotkey } = hotkey('cancelHotkey')
export const { get: getRegenerateHotkey, save: saveRegenerateHotkey } = hotkey('regenerateHotkey')
export const { get: getPasteLatestHotkey, save: savePasteLatestHotkey } = hotkey('pasteLatestHotkey')
export const { get: getAddToGlossaryHotkey, save: saveAddToGlossaryHotkey } = hotkey('addToGlossaryHotkey')

/**
 * Exported without the generic getter, which would miss a value under `pauseHotkey`.
 */
export const savePromptHotkey = hotkey('promptHotkey').save

export async function getPromptHotkey(): Promise<string> {
  const stored = await getStoredMainSetting('promptHotkey')
  // Any non-empty text ends the search, even if `readHotkey` then replaces it: on Windows,
  // '__MAC_CONTROL_OPTION__' reads as 'Control+Alt+C'.
  if (stored && typeof stored === 'string') return readHotkey('promptHotkey', stored)
  const legacy = readMainSetting('pauseHotkey', await getStoredMainSetting('pauseHotkey'))
  // Once copied, the value is found by the check above, so later reads skip the old key.
  if (legacy) await savePromptHotkey(legacy)
  return readHotkey('promptHotkey', legacy)
}

/** What the user can press: empty if the hotkey is not registered. */
export async function getWorkingHotkey(name: HotkeyName): Promise<string> {
  const keys = name === 'promptHotkey' ? await getPromptHotkey() : await hotkey(name).get()
  return (await window.desktopAPI.getHotkeyRefusal(keys)) ? '' : keys
}

/** The caller must then ask the main process to register the hotkeys again. */
export async function resetHotkeysToDefault(): Promise<void> {
  // The saves run one after another, and each announces a settings change. `pauseHotkey` stays,
  // but the stored prompt default now takes precedence over it.
  for (const name of Object.keys(DEFAULT_HOTKEYS) as HotkeyName[]) await hotkey(name).save(DEFAULT_HOTKEYS[name])
}
