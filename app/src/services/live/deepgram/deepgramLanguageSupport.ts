/** Deepgram recognises ten languages together, and each of the others only alone. */
const DEEPGRAM_MULTILINGUAL_LANGUAGES = new Set('de en es fr hi it ja nl pt ru'.split(' '))

const DEEPGRAM_SUPPORTED_LANGUAGES = new Set([
  ...DEEPGRAM_MULTILINGUAL_LANGUAGES,
  ...'ar be bg bn bs ca cs da el et fa fi gu he hr hu id kn ko lt'.split(' '),
  ...'lv mk mr ms no pl ro sk sl sr sv ta te th tl tr uk ur vi zh'.split(' '),
])

export const isDeepgramLanguageSupported = (code: string) => DEEPGRAM_SUPPORTED_LANGUAGES.has(code)

export const isDeepgramMonolingualOnlyLanguage = (code: string) =>
  isDeepgramLanguageSupported(code) && !DEEPGRAM_MULTILINGUAL_LANGUAGES.has(code)

/**
 * Anything but an array gives no hints. Codes must match exactly after trimming and lower-casing,
 * so `en-US` is dropped. The first language that works only alone displaces the others: `en`,
 * `pl`, `cs` becomes `pl`.
 */
function normalizeDeepgramLanguageHints(hints: unknown): string[] {
  const texts = (Array.isArray(hints) ? hints : []).filter((hint) => typeof hint === 'string')
  const supported = [...new Set(texts.map((hint) => hint.trim().toLowerCase()))].filter(isDeepgramLanguageSupported)
  const alone = supported.find(isDeepgramMonolingualOnlyLanguage)
  return alone ? [alone] : supported
}

/**
 * Passes on a language that works only alone. Everything else, including `en` by itself or no
 * hints, gives `multi`.
 */
export const resolveDeepgramRecognitionLanguage = (hints: unknown): string =>
  normalizeDeepgramLanguageHints(hints).find(isDeepgramMonolingualOnlyLanguage) ?? 'multi'
