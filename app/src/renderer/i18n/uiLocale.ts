import i18next from 'i18next'

/** For dates and numbers: the interface's language, with the user's own country if they speak that language there. */
export function uiLocale(): string {
  const language = i18next.resolvedLanguage ?? 'en'
  return navigator.languages?.find((locale) => locale.split('-')[0] === language) ?? language
}
