import { useEffect, useState } from 'react'
import {
  getLanguage,
  getLocalSpeechLanguage,
  saveLanguage,
  saveLocalSpeechLanguage,
} from '../../../services/settings/languageSettings'
import { sendSettingsUpdate } from '../../../services/settings/setting'

/** Notes the dictation language, which the translation exercise has the user change. Returns a function that restores it. */
export function useDictationLanguageRestore(): () => void {
  const [restore] = useState(() => {
    const language = getLanguage()
    // In Local mode the floating button sets this one instead.
    const localLanguage = getLocalSpeechLanguage()
    return () => {
      if (getLanguage() !== language) sendSettingsUpdate('language', saveLanguage(language))
      if (getLocalSpeechLanguage() !== localLanguage) {
        sendSettingsUpdate('localSpeechLanguage', saveLocalSpeechLanguage(localLanguage))
      }
    }
  })
  // Otherwise a quit during the exercise would leave every later dictation translated.
  useEffect(() => {
    window.addEventListener('pagehide', restore)
    return () => window.removeEventListener('pagehide', restore)
  }, [restore])
  return restore
}
