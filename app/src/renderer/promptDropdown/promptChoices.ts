/**
 * The prompt menu's settings: the next dictation's wording and language, and the own-key model. They are stored in the
 * account's settings, and every change is broadcast to the other windows.
 */

import { getProviderMode, type ProviderMode } from '../../services/providers'
import {
  getPreferredWhisperModel,
  saveByokProvider,
  savePreferredWhisperModel,
} from '../../services/settings/advancedSettings'
import {
  type DictationStyleMode,
  getAgentMode,
  getDictationStyleMode,
  saveAgentMode,
  saveDictationStyleMode,
} from '../../services/settings/formattingSettings'
import { getEnableGpt, getPrompts, type Prompt } from '../../services/settings/gptSettings'
import {
  getLanguageForMode,
  getRecentLanguages,
  recordRecentLanguage,
  saveLanguage,
  saveLocalSpeechLanguage,
} from '../../services/settings/languageSettings'
import { isListedPrompt } from '../../services/settings/promptList'
import { chooseDictationPrompt, OFF_PROMPT } from '../../services/settings/promptSelection'
import { sendSettingsUpdate } from '../../services/settings/setting'
import { raise } from '../../services/windowEvents'
import { findOwnKeyModel } from '../../shared/ownKeyModels'

export interface PromptChoices {
  providerMode: ProviderMode
  /** The prompts listed in the menus, with the active one marked. */
  prompts: Prompt[]
  promptsEnabled: boolean
  agentMode: boolean
  styleMode?: DictationStyleMode
  /** The target language, or the spoken language in Local mode. */
  selectedLanguage: string
  recentLanguageCodes: string[]
  preferredModel: string
}

export function readPromptChoices(): PromptChoices {
  const providerMode = getProviderMode()
  return {
    providerMode,
    prompts: getPrompts().filter(isListedPrompt),
    promptsEnabled: getEnableGpt(),
    agentMode: getAgentMode(),
    styleMode: getDictationStyleMode(),
    selectedLanguage: getLanguageForMode(providerMode === 'local'),
    recentLanguageCodes: getRecentLanguages(),
    preferredModel: getPreferredWhisperModel(),
  }
}

/** With an own key, not every model supports styles and agent mode. */
export const canChooseStyle = ({ providerMode, preferredModel }: PromptChoices): boolean =>
  providerMode !== 'bring-your-key' || findOwnKeyModel('style', preferredModel) !== undefined

/**
 * A prompt and a style exclude each other, but two windows may have set both. The model may also rule out styles and agent
 * mode.
 */
export function settleConflicts(choices = readPromptChoices()): void {
  const { providerMode, promptsEnabled, agentMode, styleMode } = choices
  if (!canChooseStyle(choices)) {
    if (agentMode) saveAgentMode(false)
    if (styleMode) saveDictationStyleMode(null)
  } else if (styleMode && promptsEnabled) {
    if (providerMode === 'local') saveDictationStyleMode(null)
    else chooseDictationPrompt(OFF_PROMPT)
  }
}

const changed = () => raise('settings-changed')

export function chooseStyle(style?: DictationStyleMode): void {
  if (style && getEnableGpt()) chooseDictationPrompt(OFF_PROMPT)
  saveDictationStyleMode(style)
  changed()
}

export function switchAgentMode(isOn: boolean): void {
  saveAgentMode(isOn)
  if (isOn && getEnableGpt()) chooseDictationPrompt(OFF_PROMPT)
  changed()
}

/** Selects the model's provider along with it. */
export function chooseModel(id: string): void {
  savePreferredWhisperModel(id)
  saveByokProvider(findOwnKeyModel('transcribe', id)?.provider)
  changed()
}

export function chooseLanguage(code: string): void {
  if (getProviderMode() === 'local') {
    saveLocalSpeechLanguage(code)
    sendSettingsUpdate('localSpeechLanguage', code)
  } else {
    saveLanguage(code)
    recordRecentLanguage(code)
    sendSettingsUpdate('language', code)
  }
  changed()
}
