/** Recognisers sometimes hallucinate text in a script that the spoken language does not use. */
import { baseLanguage } from '../../shared/text/baseLanguage'

const CYRILLIC_LANGUAGES = ['ru', 'uk', 'be', 'bg', 'sr', 'mk']
const LATIN_CYRILLIC_LANGUAGES = [
  ...CYRILLIC_LANGUAGES,
  ...'en de fr es it pt nl pl hr bs cs sk sl ro hu fi sv no nb nn da is et lv lt'.split(' '),
  ...'tr az kk uz ky tg tk mn af sq eu ca gl cy ga lb mt oc br fo mi'.split(' '),
]

/** Chinese, Japanese, Korean, Arabic, Hebrew, Devanagari, Georgian and Armenian. */
const FOREIGN_CHARACTERS =
  /[\u3000-\u9fff\uac00-\ud7af\uf900-\ufaff\u0600-\u06ff\u0590-\u05ff\u0900-\u097f\u10a0-\u10ff\u0530-\u058f]/g

/** The languages that were spoken: the recogniser's verdict on the whole recording, and what the user expects to speak. */
export interface SpokenLanguages {
  languageCode?: string | null
  expectedLanguages?: string[]
}

/** Scripts that consist of others. */
const COMPOSED_SCRIPTS = new Map([
  ['Jpan', ['Han', 'Hira', 'Kana']],
  ['Kore', ['Hang', 'Han']],
  ['Hans', ['Han']],
  ['Hant', ['Han']],
])

function scriptsOf(language: string): string[] {
  try {
    const { script } = new Intl.Locale(language).maximize()
    return script ? (COMPOSED_SCRIPTS.get(script) ?? [script]) : []
  } catch {
    return []
  }
}

function withoutExpectedScripts(text: string, languages: string[]): string {
  const scripts = languages.flatMap(scriptsOf).map((script) => `\\p{scx=${script}}`)
  return scripts.length ? text.replace(new RegExp(`[${scripts.join('')}]`, 'gu'), '') : text
}

/** Always 0 if the language is unknown or not written in Latin or Cyrillic letters. */
export function countForeignCharacters(
  text: string,
  { languageCode, expectedLanguages = [] }: SpokenLanguages,
): number {
  if (!LATIN_CYRILLIC_LANGUAGES.includes(baseLanguage(languageCode)) || !text.match(FOREIGN_CHARACTERS)) return 0
  return withoutExpectedScripts(text, expectedLanguages).match(FOREIGN_CHARACTERS)?.length ?? 0
}

/** Detects, for example, a lone "Merci" in a Russian dictation. */
export const isLatinInCyrillicDictation = (text: string, { languageCode, expectedLanguages = [] }: SpokenLanguages) =>
  CYRILLIC_LANGUAGES.includes(baseLanguage(languageCode)) &&
  !/[\u0400-\u04ff]/.test(text) &&
  /[a-z\u00c0-\u024f]/i.test(withoutExpectedScripts(text, expectedLanguages))
