/** The languages of the interface. */
export type UiLanguage = 'en' | 'de' | 'fr'
