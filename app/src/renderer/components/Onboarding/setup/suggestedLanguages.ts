/*
 * Works out which languages to preselect and which to offer as chips, from the saved hints, the
 * system's languages and a fixed list.
 */
import { getLanguageHints, MAX_LANGUAGE_HINTS } from '../../../../services/settings/languageSettings'
import { WHISPER_LANGUAGES } from '../../../../shared/languages'

const TOP_ONBOARDING_LANGUAGES = ['en', 'es', 'de', 'fr', 'ru', 'uk', 'pt', 'it', 'pl', 'nl', 'tr', 'zh']
const MAX_CHIPS = 16

function systemLanguages(): string[] {
  // Cuts a tag down to its language, so `pt-BR` and `pt-PT` give a single `pt`. The order of the
  // system's preferences is kept.
  const codes = new Set(navigator.languages.map((tag) => tag.toLowerCase().replace(/[-_].*/, '')))
  return [...codes].filter((code) => code !== 'auto' && WHISPER_LANGUAGES.some((known) => known.code === code))
}

export function initialLanguages(): string[] {
  const saved = getLanguageHints()
  return saved.length ? saved : systemLanguages().slice(0, MAX_LANGUAGE_HINTS)
}

/**
 * The selection comes first, so the cut to 16 drops suggestions before chosen languages.
 */
export const suggestedLanguages = (selection: string[]) =>
  [...new Set([...selection, ...systemLanguages(), ...TOP_ONBOARDING_LANGUAGES])].slice(0, MAX_CHIPS)
