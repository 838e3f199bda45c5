import { getAgentMode, getDictationStyleMode } from '../../../services/settings/formattingSettings'
import { getLanguage } from '../../../services/settings/languageSettings'

export type DictationSettings = ReturnType<typeof readDictationSettings>

/** How the user wants a dictation worded, as it stands when its text is made. */
export function readDictationSettings() {
  const language = getLanguage()
  return {
    styleMode: getDictationStyleMode(),
    agentMode: getAgentMode(),
    language,
    /** Nothing when the text stays in the language that was spoken. */
    targetLanguage: language && !['auto', 'original'].includes(language) ? language : undefined,
  }
}
