/** The languages that the on-device speech model knows, by the codes of the application's language list. */
export const LOCAL_SPEECH_LANGUAGES: readonly string[] = [
  ...['en', 'es', 'fr', 'it', 'pt', 'nl', 'de', 'tr', 'ru', 'ar', 'hi', 'ja', 'ko', 'vi'],
  ...['uk', 'pl', 'sv', 'cs', 'no', 'da', 'bg', 'fi', 'hr', 'sk', 'zh', 'hu', 'ro', 'et'],
]

export const isLocalSpeechLanguage = (code: string): boolean => LOCAL_SPEECH_LANGUAGES.includes(code)

const MODEL_LANGUAGE_CODES = new Map([['no', 'nb']])

/** The recogniser's own code for a language. Only Norwegian differs. */
export const toModelLanguageCode = (code: string): string => MODEL_LANGUAGE_CODES.get(code) ?? code

/** Turns the stored setting into a language code or "auto". The main process treats a code it does not know as "auto". */
export function resolveLocalSpeechLanguage(stored: unknown): string {
  const code = String(stored || '')
    .trim()
    .toLowerCase()
  return /^[a-z]{2,3}$/.test(code) ? code : 'auto'
}

const ENGLISH_NAMES = new Intl.DisplayNames(['en'], { type: 'language' })

/** For instructions to the text model, which are always in English. */
export function englishLanguageName(code: string): string {
  try {
    return ENGLISH_NAMES.of(code) ?? code
  } catch {
    return code
  }
}
