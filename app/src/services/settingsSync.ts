/**
 * Applies the settings that another window changed. Receiving never sends: windows that passed on what they received would answer
 * each other for ever.
 */
import type { SettingsUpdateName } from '../shared/settingsUpdates'
import { PROVIDER_MODES, setProviderMode } from './providers'
import { savePreferredWhisperModel } from './settings/advancedSettings'
import { saveAutoLaunchEnabled } from './settings/autoLaunchSettings'
import { saveAgentMode, saveDictationStyleMode } from './settings/formattingSettings'
import {
  ENABLE_GPT_SETTINGS_KEY,
  LOCAL_ACTIVE_PROMPT_SETTINGS_KEY,
  LOCAL_CLEANUP_FILTER_SETTINGS_KEY,
  LOCAL_ENABLE_GPT_SETTINGS_KEY,
  saveEnableGptFor,
  saveLocalCleanupFilterEnabled,
  savePrompts,
  setActivePromptFor,
} from './settings/gptSettings'
import { saveLanguage, saveLanguageHints } from './settings/languageSettings'
import { raise } from './windowEvents'

const received = { broadcast: false }

type Saver = (value: never) => unknown
const ifText = (save: Saver) => (value: never) => typeof value === 'string' && save(value)
const ifList = (save: Saver) => (value: never) => Array.isArray(value) && save(value)

/** Each update is for the mode that its key names, whatever mode this window is in. */
const savers = new Map<SettingsUpdateName, Saver>([
  [ENABLE_GPT_SETTINGS_KEY, (isOn) => saveEnableGptFor(PROVIDER_MODES.CLOUD, isOn, received)],
  [LOCAL_ENABLE_GPT_SETTINGS_KEY, (isOn) => saveEnableGptFor(PROVIDER_MODES.LOCAL, isOn, received)],
  [LOCAL_ACTIVE_PROMPT_SETTINGS_KEY, (id) => setActivePromptFor(PROVIDER_MODES.LOCAL, id, received)],
  [LOCAL_CLEANUP_FILTER_SETTINGS_KEY, saveLocalCleanupFilterEnabled],
  [
    'prompts',
    ifList((prompts: never) => {
      savePrompts(prompts)
      raise('prompts-changed')
    }),
  ],
  ['language', ifText(saveLanguage)],
  ['languageHints', ifList(saveLanguageHints)],
  ['preferredWhisperModel', ifText((model) => savePreferredWhisperModel(model, received))],
  ['providerMode', ifText(setProviderMode)],
  ['autoLaunch', saveAutoLaunchEnabled],
  ['dictationStyleMode', (style) => saveDictationStyleMode(style, received)],
  ['agentMode', (isOn) => saveAgentMode(isOn, received)],
])

/** Answers how to stop. */
export function initialiseSettingsSync(): () => void {
  return (
    globalThis.window?.desktopAPI?.onSettingsUpdate?.((_event, key, value) => {
      const save = savers.get(key)
      if (!save) return
      save(value as never)
      // No view shows the clean-up filter of another window.
      if (key !== LOCAL_CLEANUP_FILTER_SETTINGS_KEY) raise('settings-changed')
    }) ?? (() => {})
  )
}
