/*
 * Builds the translation resources for one window from just the failures texts and four sections
 * of the settings texts. Each section is imported by name, so the rest of settings.json need not
 * be loaded. The sections are then put back under "settings", which keeps keys such as
 * settings:askWindow the same as in the full set.
 */
import type { UiLanguage } from '../../shared/uiLanguage'
import type { Texts, UiTranslations } from './textsByLanguage'

/**
 * Vite reads these calls at build time and accepts only literal arguments, hence the repeated
 * path.
 */
const groups = {
  askTooltips: import.meta.glob<Texts>('./*/settings.json', { eager: true, import: 'askTooltips' }),
  askWindow: import.meta.glob<Texts>('./*/settings.json', { eager: true, import: 'askWindow' }),
  localActions: import.meta.glob<Texts>('./*/settings.json', { eager: true, import: 'localActions' }),
  tooltips: import.meta.glob<Texts>('./*/settings.json', { eager: true, import: 'tooltips' }),
}

const failures = import.meta.glob<Texts>('./*/failures.json', { eager: true, import: 'default' })

const textsIn = (language: UiLanguage) => ({
  failures: failures[`./${language}/failures.json`] as Texts,
  settings: Object.fromEntries(
    Object.entries(groups).map(([group, files]) => [group, files[`./${language}/settings.json`] as Texts]),
  ),
})

/** The texts of the Ask window, which is loaded at every start: a tenth of all. */
export const askTranslations: UiTranslations = { en: textsIn('en'), fr: textsIn('fr'), de: textsIn('de') }
