/** The languages of the interface. */
export const UI_LANGUAGES = ['en', 'de', 'fr'] as const

export type UiLanguage = (typeof UI_LANGUAGES)[number]
