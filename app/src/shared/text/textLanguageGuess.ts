import { BG_WORDS, LATIN_HINTS, RU_WORDS } from './languageHints'

const CJK_AND_OTHER_SCRIPTS: [RegExp, string][] = [
  [/\p{Script=Hangul}/u, 'ko'],
  [/[\p{Script=Hiragana}\p{Script=Katakana}]/u, 'ja'],
  [/\p{Script=Han}/u, 'zh'],
  [/\p{Script=Arabic}/u, 'ar'],
  [/\p{Script=Devanagari}/u, 'hi'],
]

/** Closely related languages share most common words, so a tie within a row goes to the earliest tied language. */
const SIBLINGS = [
  ['da', 'no', 'sv'],
  ['cs', 'sk'],
  ['es', 'pt', 'it'],
]

const wholeWords = (words: string) => new RegExp(`(?<!\\p{L})(?:${words})(?!\\p{L})`, 'giu')

const RU_PATTERN = wholeWords(RU_WORDS)
const BG_PATTERN = wholeWords(BG_WORDS)

const LATIN_PATTERNS = Object.entries(LATIN_HINTS).map(([language, { words, letters }]) => ({
  language,
  patterns: [wholeWords(words), ...(letters ? [new RegExp(letters, language === 'tr' ? 'gu' : 'giu')] : [])],
}))

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0

function guessCyrillic(text: string): string {
  if (/[іїєґ]/iu.test(text)) return 'uk'
  const bulgarian = !/[ыэё]/iu.test(text) && count(text, BG_PATTERN) > count(text, RU_PATTERN)
  return bulgarian ? 'bg' : 'ru'
}

function guessLatin(text: string): string | null {
  const scores = LATIN_PATTERNS.map(({ language, patterns }) => ({
    language,
    score: patterns.reduce((sum, pattern) => sum + count(text, pattern), 0),
  }))
  const best = Math.max(...scores.map(({ score }) => score))
  if (best === 0) return null
  const leaders = scores.filter(({ score }) => score === best).map(({ language }) => language)
  if (leaders.length === 1) return leaders[0] ?? null
  const family = SIBLINGS.find((siblings) => leaders.every((language) => siblings.includes(language)))
  return family?.find((language) => leaders.includes(language)) ?? null
}

/** Guesses the language of a short text from its script, common words and letters. Returns null when unsure. */
export function guessTextLanguage(text: string | null | undefined): string | null {
  if (!text) return null
  const byScript = CJK_AND_OTHER_SCRIPTS.find(([script]) => script.test(text))
  if (byScript) return byScript[1]
  // Not `count`: a list of all letters would take much memory.
  const latin = text.replace(/\P{Script=Latin}+/gu, '').length
  if (text.replace(/\P{Script=Cyrillic}+/gu, '').length > latin) return guessCyrillic(text)
  return latin === 0 ? null : guessLatin(text)
}
