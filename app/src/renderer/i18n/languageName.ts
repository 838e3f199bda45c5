import i18next from 'i18next'
import { WHISPER_LANGUAGES } from '../../shared/languages'

/** A language's name in the language of the interface. */
export function languageName(code: string): string {
  try {
    const names = new Intl.DisplayNames([i18next.resolvedLanguage ?? 'en'], { type: 'language', fallback: 'none' })
    const name = names.of(code)
    if (name) return name
  } catch {
    // The runtime does not know this code.
  }
  return WHISPER_LANGUAGES.find((language) => language.code === code)?.name ?? code.toUpperCase()
}

/** Some languages write language names in lower case, but a label starts with a capital. */
export function languageLabel(code: string): string {
  const name = languageName(code)
  return name.charAt(0).toLocaleUpperCase(i18next.language) + name.slice(1)
}
