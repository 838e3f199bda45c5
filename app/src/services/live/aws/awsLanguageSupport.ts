/** Amazon Transcribe must be told its languages. A language that it lacks fails the run instead of being guessed. */
import { baseLanguage } from '../../../shared/text/baseLanguage'
import { distinctLanguages } from '../liveSessionUtils'

/**
 * Compared with the number of distinct hints, before they are looked up in the table.
 */
const AWS_MAX_EXPECTED_LANGUAGES = 5
const AWS_DEFAULT_LANGUAGE_CODE = 'en-US'

const AWS_STREAMING_LANGUAGE_CODES: Readonly<Record<string, string>> = {
  af: 'af-ZA',
  am: 'am-ET',
  ar: 'ar-SA',
  be: 'be-BY',
  bg: 'bg-BG',
  bn: 'bn-IN',
  bs: 'bs-BA',
  ca: 'ca-ES',
  cs: 'cs-CZ',
  cy: 'cy-WL',
  da: 'da-DK',
  de: 'de-DE',
  el: 'el-GR',
  en: 'en-US',
  es: 'es-ES',
  et: 'et-ET',
  eu: 'eu-ES',
  fa: 'fa-IR',
  fi: 'fi-FI',
  fr: 'fr-FR',
  gl: 'gl-ES',
  gu: 'gu-IN',
  he: 'he-IL',
  hi: 'hi-IN',
  hr: 'hr-HR',
  hu: 'hu-HU',
  hy: 'hy-AM',
  id: 'id-ID',
  is: 'is-IS',
  it: 'it-IT',
  ja: 'ja-JP',
  ka: 'ka-GE',
  kk: 'kk-KZ',
  km: 'km-KH',
  kn: 'kn-IN',
  ko: 'ko-KR',
  lt: 'lt-LT',
  lv: 'lv-LV',
  mk: 'mk-MK',
  ml: 'ml-IN',
  mr: 'mr-IN',
  ms: 'ms-MY',
  my: 'my-MM',
  ne: 'ne-NP',
  nl: 'nl-NL',
  no: 'no-NO',
  pa: 'pa-IN',
  pl: 'pl-PL',
  ps: 'ps-AF',
  pt: 'pt-PT',
  ro: 'ro-RO',
  ru: 'ru-RU',
  si: 'si-LK',
  sk: 'sk-SK',
  sl: 'sl-SI',
  so: 'so-SO',
  sq: 'sq-AL',
  sr: 'sr-RS',
  sv: 'sv-SE',
  sw: 'sw-KE',
  ta: 'ta-IN',
  te: 'te-IN',
  th: 'th-TH',
  tl: 'tl-PH',
  tr: 'tr-TR',
  uk: 'uk-UA',
  uz: 'uz-UZ',
  vi: 'vi-VN',
  zh: 'zh-CN',
  zu: 'zu-ZA',
}

/**
 * The own-property check keeps a hint such as "constructor" from finding something that every
 * object inherits.
 */
const localeOf = (code: string) =>
  Object.hasOwn(AWS_STREAMING_LANGUAGE_CODES, code) ? AWS_STREAMING_LANGUAGE_CODES[code] : undefined

/**
 * `available` tells the variants apart. In both, `languageCodes` is an array, so it can be read
 * without checking first; it is empty when the languages can't be used.
 */
export type AwsLanguageConfiguration =
  | {
      available: true
      reason: 'default-language' | 'single-language' | 'multiple-languages'
      languageCodes: string[]
      /**
       * Null when several languages are to be identified, because no single one is then fixed.
       */
      languageCode: string | null
      preferredLanguageCode?: string
      identifyMultipleLanguages: boolean
    }
  | {
      available: false
      reason: 'too-many-expected-languages' | 'unsupported-expected-language' | 'preferred-language-not-in-options'
      languageCodes: []
      unsupportedLanguages?: string[]
    }

/**
 * Returns failures as values and doesn't throw. Without any hint it settles on the default
 * language and ignores the preferred one.
 */
export function resolveAwsLanguageConfiguration(
  languageHints: unknown = [],
  preferredSpokenLanguage = '',
): AwsLanguageConfiguration {
  const hints = distinctLanguages(languageHints)
  if (hints.length === 0) {
    return {
      available: true,
      reason: 'default-language',
      languageCodes: [AWS_DEFAULT_LANGUAGE_CODE],
      languageCode: AWS_DEFAULT_LANGUAGE_CODE,
      identifyMultipleLanguages: false,
    }
  }
  // Comes before the lookup, so six hints of which one is unknown are reported as too many,
  // without a list of unsupported languages.
  if (hints.length > AWS_MAX_EXPECTED_LANGUAGES) {
    return { available: false, reason: 'too-many-expected-languages', languageCodes: [] }
  }
  // One unknown language rejects the whole selection. All of them are collected, so that the
  // caller can name each.
  const unsupportedLanguages = hints.filter((hint) => !localeOf(hint))
  if (unsupportedLanguages.length > 0) {
    return { available: false, reason: 'unsupported-expected-language', languageCodes: [], unsupportedLanguages }
  }

  // Every hint has a locale by now, so `flatMap` drops nothing and merely removes `undefined` from
  // the type. The codes match the hints in number and order.
  const languageCodes = hints.flatMap((hint) => localeOf(hint) ?? [])
  const areSeveral = languageCodes.length > 1
  // A preferred language that the table lacks becomes undefined and is ignored. One that it has
  // must be among several expected languages: with `en` and `de` expected, `de` passes as `de-DE`,
  // while `fr` makes the configuration unavailable.
  const preferredLanguageCode = localeOf(baseLanguage(preferredSpokenLanguage))
  if (preferredLanguageCode && !(areSeveral && languageCodes.includes(preferredLanguageCode))) {
    return { available: false, reason: 'preferred-language-not-in-options', languageCodes: [] }
  }
  // Hints `en` and `de` give `en-US` and `de-DE`, a null `languageCode` and identification
  // switched on. `en` alone gives `en-US` in both fields and no identification.
  return {
    available: true,
    reason: areSeveral ? 'multiple-languages' : 'single-language',
    languageCodes,
    languageCode: areSeveral ? null : (languageCodes[0] ?? null),
    ...(preferredLanguageCode && { preferredLanguageCode }),
    identifyMultipleLanguages: areSeveral,
  }
}
