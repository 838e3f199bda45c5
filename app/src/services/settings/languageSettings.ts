import { setting, someText } from './setting'

export const MAX_LANGUAGE_HINTS = 5
const MAX_RECENT_LANGUAGES = 10
const AUTO = 'auto'

/** The target language of the text. "auto" keeps the spoken language. */
export const { get: getLanguage, save: saveLanguage } = setting({
  key: 'whisper_language',
  scope: 'account',
  stored: 'text',
  fallback: AUTO,
  read: someText,
})

/** Undefined for the values that mean no particular language. */
export const translationTarget = (language = '') => (['', AUTO, 'original'].includes(language) ? undefined : language)

/** The language that the user speaks in Local mode, which does not translate. */
export const { get: getLocalSpeechLanguage, save: saveLocalSpeechLanguage } = setting({
  key: 'vudedir_local_speech_language',
  scope: 'account',
  stored: 'text',
  fallback: AUTO,
  read: someText,
})

/** What the language control shows and sets. */
export const getLanguageForMode = (isLocalMode: boolean) => (isLocalMode ? getLocalSpeechLanguage() : getLanguage())

function languageCodes(list: unknown): string[] {
  if (!Array.isArray(list)) return []
  return list.flatMap((code) => (typeof code === 'string' && code.trim()) || [])
}

/** The languages that the user expects to speak. */
export const { get: getLanguageHints, save: saveLanguageHints } = setting<string[]>({
  key: 'whisper_language_hints_v1',
  scope: 'account',
  stored: 'json',
  fallback: [],
  read: (list) => languageCodes(list).slice(0, MAX_LANGUAGE_HINTS),
})

/** The recently chosen target languages, newest first. */
export const { get: getRecentLanguages, save: saveRecentLanguages } = setting<string[]>({
  key: 'whisper_language_recent_v1',
  scope: 'account',
  stored: 'json',
  fallback: [],
  read: (list) => [...new Set(languageCodes(list))].filter((code) => code !== AUTO).slice(0, MAX_RECENT_LANGUAGES),
})
export const recordRecentLanguage = (code: string) => saveRecentLanguages([code, ...getRecentLanguages()])
