/** The languages that the on-device speech model knows, by the codes of the application's language list. */
export const LOCAL_SPEECH_LANGUAGES: readonly string[] = [
  ...['en', 'es', 'fr', 'it', 'pt', 'nl', 'de', 'tr', 'ru', 'ar', 'hi', 'ja', 'ko', 'vi'],
  ...['uk', 'pl', 'sv', 'cs', 'no', 'da', 'bg', 'fi', 'hr', 'sk', 'zh', 'hu', 'ro', 'et'],
]

export const isLocalSpeechLanguage = (code: string): boolean => LOCAL_SPEECH_LANGUAGES.includes(code)
