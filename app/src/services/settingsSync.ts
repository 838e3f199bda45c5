/**
 * Applies the settings that another window changed. Receiving never sends: windows that passed on what they received would answer
 * each other for ever.
 */
import { setProviderMode } from './providers'
import { savePreferredWhisperModel } from './settings/advancedSettings'
import { saveAutoLaunchEnabled } from './settings/autoLaunchSettings'
import { saveAgentMode, saveDictationStyleMode } from './settings/formattingSettings'
import { saveLanguage, saveLanguageHints } from './settings/languageSettings'

export const SETTINGS_CHANGED_EVENT = 'settings-changed'

const received = { broadcast: false }

type Saver = (value: never) => unknown
const ifText = (save: Saver) => (value: never) => typeof value === 'string' && save(value)
const ifList = (save: Saver) => (value: never) => Array.isArray(value) && save(value)

const savers = new Map<string, Saver>([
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
      window.dispatchEvent(new CustomEvent(SETTINGS_CHANGED_EVENT))
    }) ?? (() => {})
  )
}
