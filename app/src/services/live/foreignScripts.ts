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

export const countForeignCharacters = (text: string) => text.match(FOREIGN_CHARACTERS)?.length ?? 0

/** Always false if the language is unknown or not written in Latin or Cyrillic letters. */
export const hasForeignScript = (text: string, language: string | null) =>
  LATIN_CYRILLIC_LANGUAGES.includes(baseLanguage(language)) && countForeignCharacters(text) > 0

/** Detects, for example, a lone "Merci" in a Russian dictation. */
export const isLatinInCyrillicDictation = (text: string, language: string | null) =>
  CYRILLIC_LANGUAGES.includes(baseLanguage(language)) &&
  /[a-z\u00c0-\u024f]/i.test(text) &&
  !/[\u0400-\u04ff]/.test(text)
