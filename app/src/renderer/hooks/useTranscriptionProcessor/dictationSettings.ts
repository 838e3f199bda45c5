import { getAgentMode, getDictationStyleMode } from '../../../services/settings/formattingSettings'
import { getLanguage, translationTarget } from '../../../services/settings/languageSettings'

export type DictationSettings = ReturnType<typeof readDictationSettings>

/** The settings that affect a dictation's wording, read when its processing starts. */
export function readDictationSettings() {
  const language = getLanguage()
  return {
    styleMode: getDictationStyleMode(),
    agentMode: getAgentMode(),
    language,
    /** Undefined if the text is not translated. */
    targetLanguage: translationTarget(language),
  }
}
