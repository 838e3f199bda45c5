import { DEFAULT_HOTKEYS, type HotkeyName, readHotkey } from '../../shared/hotkeys'
import { mainSetting } from './mainSetting'

export { isMacPromptChordHotkey, isValidHotkey, MAC_PROMPT_CHORD_TOKEN } from '../../shared/hotkeys'

export const {
  recordHotkey: DEFAULT_RECORD_HOTKEY,
  cancelHotkey: DEFAULT_CANCEL_HOTKEY,
  promptHotkey: DEFAULT_PROMPT_HOTKEY,
  regenerateHotkey: DEFAULT_REGENERATE_HOTKEY,
  pasteLatestHotkey: DEFAULT_PASTE_LATEST_HOTKEY,
  addToGlossaryHotkey: DEFAULT_ADD_TO_GLOSSARY_HOTKEY,
} = DEFAULT_HOTKEYS

const hotkey = (name: HotkeyName) => mainSetting({ key: name, read: (stored) => readHotkey(name, stored) })

export const { get: getRecordHotkey, save: saveRecordHotkey } = hotkey('recordHotkey')
export const { get: getCancelHotkey, save: saveCancelHotkey } = hotkey('cancelHotkey')
export const { get: getRegenerateHotkey, save: saveRegenerateHotkey } = hotkey('regenerateHotkey')
export const { get: getPasteLatestHotkey, save: savePasteLatestHotkey } = hotkey('pasteLatestHotkey')
export const { get: getAddToGlossaryHotkey, save: saveAddToGlossaryHotkey } = hotkey('addToGlossaryHotkey')

const storedText = (key: string) => mainSetting({ key, read: (stored) => (typeof stored === 'string' ? stored : '') })
const storedPromptHotkey = storedText('promptHotkey')
/** The name under which earlier versions kept it. */
const legacyPromptHotkey = storedText('pauseHotkey')

export const savePromptHotkey = storedPromptHotkey.save

export async function getPromptHotkey(): Promise<string> {
  const stored = await storedPromptHotkey.get()
  if (stored) return readHotkey('promptHotkey', stored)
  const legacy = await legacyPromptHotkey.get()
  if (legacy) await savePromptHotkey(legacy)
  return readHotkey('promptHotkey', legacy)
}

/** The new hotkeys hold once the caller has asked the main process to register them. */
export async function resetHotkeysToDefault(): Promise<void> {
  for (const name of Object.keys(DEFAULT_HOTKEYS) as HotkeyName[]) await hotkey(name).save(DEFAULT_HOTKEYS[name])
}
