/** A window's interface language. It is chosen in the main window, and the other windows follow. */
import i18next from 'i18next'
import { initReactI18next } from 'react-i18next'
import { UI_LANGUAGES, type UiLanguage, uiLanguageFor } from '../../shared/uiLanguage'
import type { UiTranslations } from './textsByLanguage'

const STORAGE_KEY = 'vudedir_ui_language'

/** Every page with translated texts calls this before its first render. */
export function setupUiTranslations(resources: UiTranslations): void {
  i18next.use(initReactI18next).init({
    resources,
    lng: detectUiLanguage(),
    fallbackLng: 'en',
    supportedLngs: UI_LANGUAGES,
    defaultNS: 'homeHeader',
    // React already escapes what it renders.
    interpolation: { escapeValue: false },
    // So that the first render has its texts.
    initAsync: false,
  })
  document.documentElement.lang = i18next.language
  i18next.on('languageChanged', (language) => {
    document.documentElement.lang = language
    try {
      window.localStorage.setItem(STORAGE_KEY, language)
    } catch {
      // The next start detects the language again.
    }
  })
}

export function detectUiLanguage(): UiLanguage {
  if (typeof window === 'undefined') return 'en'
  return savedLanguage() ?? uiLanguageFor(navigator.language ?? '')
}

function savedLanguage(): UiLanguage | undefined {
  try {
    const saved = window.localStorage.getItem(STORAGE_KEY)
    return UI_LANGUAGES.find((language) => language === saved)
  } catch {
    return undefined
  }
}

/**
 * For the main window. Saves the choice in the main process before notifying other windows, because new windows read it
 * there.
 */
export async function chooseUiLanguage(language: UiLanguage): Promise<void> {
  if (language === i18next.language) return
  try {
    await window.desktopAPI.setUiLanguage(language)
  } catch (error) {
    console.warn('UiLanguageSelect: Failed to persist UI language in main process', error)
  }
  await i18next.changeLanguage(language)
  window.desktopAPI.sendSettingsUpdate('uiLanguage', language)
}

/** For all other windows. */
export async function followSavedUiLanguage(): Promise<void> {
  window.desktopAPI.onSettingsUpdate((_event, key, value) => {
    if (key === 'uiLanguage' && typeof value === 'string') void i18next.changeLanguage(value)
  })
  try {
    const saved = await window.desktopAPI.getUiLanguage()
    if (saved) await i18next.changeLanguage(saved)
  } catch (error) {
    console.warn('Failed to load saved UI language', error)
  }
}
