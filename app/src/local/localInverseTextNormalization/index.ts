import { IS_DEVELOPMENT_RUNTIME } from '../../services/config'
import { detectItnLanguage } from './detectLanguage'
import { GUESSED_LANGUAGES, LANGUAGES } from './languages'
import { rewriteNumbers } from './rewriteNumbers'

export { detectItnLanguage }

/** Setting this local storage key to "1" turns number normalisation off in a development build. */
export const LOCAL_ITN_DEV_KEY = 'vudedir_dev_local_itn_disabled'

/**
 * Converts the spoken numbers in an on-device transcript to digits ("at three thirty" becomes "at 3:30").
 * @param speechLanguage the speech language of the recording, or "auto"
 */
export function normalizeLocalInverseText(text: string, speechLanguage: string): string {
  if (!text) return text
  const rules = speechLanguage === 'auto' ? GUESSED_LANGUAGES : LANGUAGES
  const language = rules.get(detectItnLanguage(text, speechLanguage) ?? '')
  return language ? rewriteNumbers(text, language) : text
}

export function isLocalItnEnabled(): boolean {
  if (!IS_DEVELOPMENT_RUNTIME) return true
  try {
    return localStorage.getItem(LOCAL_ITN_DEV_KEY) !== '1'
  } catch {
    return true
  }
}
