/**
 * Applies settings changed in another window. Received values are never sent on, or the windows would echo them
 * forever.
 */
import type { SettingsUpdateName } from '../shared/settingsUpdates'
import { followProviderMode, PROVIDER_MODES } from './providers'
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

/**
 * Passed to the savers that would otherwise send the value to the other windows again.
 */
const received = { broadcast: false }

/**
 * The savers take different parameter types. A parameter of type `never` lets them share one map,
 * at the price of the cast where they are called.
 */
type Saver = (value: never) => unknown
/**
 * Any other type leaves the stored value untouched: a `language` of 7 keeps `de`.
 */
const ifText = (save: Saver) => (value: never) => typeof value === 'string' && save(value)
/**
 * Checks the list itself, not its entries.
 */
const ifList = (save: Saver) => (value: never) => Array.isArray(value) && save(value)

/** Each update applies to the mode that its key names, regardless of this window's mode. */
const savers = new Map<SettingsUpdateName, Saver>([
  [ENABLE_GPT_SETTINGS_KEY, (isOn) => saveEnableGptFor(PROVIDER_MODES.CLOUD, isOn, received)],
  [LOCAL_ENABLE_GPT_SETTINGS_KEY, (isOn) => saveEnableGptFor(PROVIDER_MODES.LOCAL, isOn, received)],
  [LOCAL_ACTIVE_PROMPT_SETTINGS_KEY, (id) => setActivePromptFor(PROVIDER_MODES.LOCAL, id, received)],
  [LOCAL_CLEANUP_FILTER_SETTINGS_KEY, saveLocalCleanupFilterEnabled],
  [
    'prompts',
    ifList((prompts: never) => {
      // Saved before the event, so that a listener which re-reads the prompts gets the new list.
      savePrompts(prompts)
      raise('prompts-changed')
    }),
  ],
  ['language', ifText(saveLanguage)],
  ['languageHints', ifList(saveLanguageHints)],
  ['preferredWhisperModel', ifText((model) => savePreferredWhisperModel(model, received))],
  ['providerMode', ifText(followProviderMode)],
  ['autoLaunch', saveAutoLaunchEnabled],
  ['dictationStyleMode', (style) => saveDictationStyleMode(style, received)],
  ['agentMode', (isOn) => saveAgentMode(isOn, received)],
])

/** Returns a function that unsubscribes. */
export function initialiseSettingsSync(): () => void {
  // Without a window or a desktop bridge there is nothing to subscribe to, and the caller gets a
  // function that does nothing.
  return (
    globalThis.window?.desktopAPI?.onSettingsUpdate?.((_event, key, value) => {
      const save = savers.get(key)
      if (!save) return
      // The result is ignored, so `settings-changed` is raised even when a type check dropped the
      // value. Views then re-read what they already show.
      save(value as never)
      // No other window displays the cleanup filter.
      if (key !== LOCAL_CLEANUP_FILTER_SETTINGS_KEY) raise('settings-changed')
    }) ?? (() => {})
  )
}
