/** The entry point to all settings for pages and services. The service mode has its own module, `providers`. */
import {
  saveByokProvider,
  saveFileTranscriptionSourceLanguage,
  savePreferredGptModel,
  savePreferredWhisperModel,
} from './settings/advancedSettings'
import { saveApiKey, saveGeminiApiKey } from './settings/apiSettings'
import { saveAudioDuckingEnabled } from './settings/audioDuckingSettings'
import { savePreferredMicrophoneDevice, saveSoundVolume } from './settings/audioSettings'
import { saveAutoLaunchEnabled } from './settings/autoLaunchSettings'
import { saveEnableDoubleTapDictation } from './settings/doubleTapSettings'
import { saveEnableContext, saveEnableGpt, saveGptPrompt } from './settings/gptSettings'
import { saveLanguage, saveLanguageHints } from './settings/languageSettings'
import { saveMicrophoneEdge, saveMicrophoneEdgeOffset } from './settings/microphoneSettings'
import { persistSnapshotNow } from './settings/persistentSnapshot'
import { saveEnablePersistentStorage } from './settings/persistentStorageSettings'
import { saveWarmMicrophoneEnabled } from './settings/warmMicrophoneSettings'

export * from './settings/advancedSettings'
export * from './settings/apiSettings'
export * from './settings/audioDuckingSettings'
export * from './settings/audioSettings'
export * from './settings/autoLaunchSettings'
export * from './settings/commandsSettings'
export * from './settings/doubleTapSettings'
export * from './settings/formattingSettings'
export * from './settings/glossarySettings'
export * from './settings/gptSettings'
export * from './settings/historySettings'
export * from './settings/hotkeySettings'
export * from './settings/languageSettings'
export * from './settings/microphoneSettings'
export * from './settings/persistentStorageSettings'
export { getStorageNamespace, setStorageNamespace, storageClearNamespace } from './settings/storageNamespace'
export * from './settings/warmMicrophoneSettings'
export * from './usage/usageStats'

/** The savers in the order they run. Each finishes before the next starts. */
const savers = {
  apiKey: saveApiKey,
  geminiApiKey: saveGeminiApiKey,
  byokProvider: saveByokProvider,
  language: saveLanguage,
  languageHints: saveLanguageHints,
  enableGpt: saveEnableGpt,
  enableContext: saveEnableContext,
  gptPrompt: saveGptPrompt,
  soundVolume: saveSoundVolume,
  audioDuckingEnabled: saveAudioDuckingEnabled,
  warmMicrophoneEnabled: saveWarmMicrophoneEnabled,
  preferredMicrophoneDevice: savePreferredMicrophoneDevice,
  enablePersistentStorage: saveEnablePersistentStorage,
  preferredGptModel: savePreferredGptModel,
  preferredWhisperModel: savePreferredWhisperModel,
  fileTranscriptionSourceLanguage: saveFileTranscriptionSourceLanguage,
  microphoneEdge: saveMicrophoneEdge,
  microphoneEdgeOffset: saveMicrophoneEdgeOffset,
  autoLaunchEnabled: saveAutoLaunchEnabled,
  enableDoubleTapDictation: saveEnableDoubleTapDictation,
}

/**
 * Derived from the map above, so a saver added there becomes an optional patch field with the type
 * of that saver's first parameter. Settings exported from this module but absent from the map,
 * such as the file's re-exported API key getters, cannot be part of a patch.
 */
export type SettingsPatch = { [Name in keyof typeof savers]?: Parameters<(typeof savers)[Name]>[0] }

/**
 * Saves the fields present in the patch, including null ones. Stops at the first failure; earlier fields stay saved.
 */
export async function saveSettings(patch: SettingsPatch): Promise<void> {
  // The order comes from the map and not from the patch, so a patch that lists enableGpt before
  // apiKey still saves apiKey first. The cast is needed because Object.entries loses the link
  // between a name and its saver's parameter type; SettingsPatch checks the values at the call
  // instead.
  for (const [name, save] of Object.entries(savers) as [keyof SettingsPatch, (value: unknown) => unknown][]) {
    // Only undefined means "leave as it is"; false, 0 and an empty string are saved. With {
    // enableGpt: false, apiKey: '' }, saveApiKey('') runs first and clears the key, then
    // saveEnableGpt(false) runs. The await also turns a rejected save, such as a refused key, into
    // the end of the loop.
    if (patch[name] !== undefined) await save(patch[name])
  }
  // Runs once after the last saver, even for an empty patch, and is not reached when a saver
  // fails. If it rejects itself, the caller sees an error although every field was already saved.
  await persistSnapshotNow()
}
