/** The languages of the interface. */
export const UI_LANGUAGES = ['en', 'de', 'fr'] as const

export type UiLanguage = (typeof UI_LANGUAGES)[number]

/** The interface language for a locale such as "de-AT". */
export const uiLanguageFor = (locale: string): UiLanguage =>
  UI_LANGUAGES.find((language) => locale.toLowerCase().startsWith(language)) ?? 'en'
