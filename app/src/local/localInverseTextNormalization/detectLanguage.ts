import { guessTextLanguage } from '../../shared/text/textLanguageGuess'
import { GUESSED_LANGUAGES, LANGUAGES } from './languages'
import type { NumberLanguage } from './numberLanguage'
import { readSegments } from './numberPhrases'
import { rewriteNumbers } from './rewriteNumbers'
import { tokenize, type WordToken } from './words'

/**
 * Returns the code of the language whose number rules apply, or null. For "auto" the language is guessed from the
 * words; if that language would change nothing, the number phrases decide.
 */
export function detectItnLanguage(text: string, speechLanguage: string): string | null {
  if (LANGUAGES.has(speechLanguage)) return speechLanguage
  if (speechLanguage !== 'auto') return null
  const guess = guessTextLanguage(text)
  const guessed = guess === null ? undefined : GUESSED_LANGUAGES.get(guess)
  if (guessed && rewriteNumbers(text, guessed) !== text) return guess
  return languageFromNumbers(text) ?? (guessed ? guess : null)
}

/** Returns the language that parses the longest distinctive number, or null if there is none or two languages tie. */
function languageFromNumbers(text: string): string | null {
  const tokens = tokenize(text)
  const scores = Array.from(LANGUAGES, ([code, language]) => ({
    code,
    language,
    length: longestTellingNumber(text, tokens, language),
  }))
  const longest = Math.max(...scores.map(({ length }) => length))
  const [best, ...others] = scores.filter(({ length }) => length === longest)
  const tie = others.some(({ language }) => language !== best?.language)
  return best && longest > 0 && !tie ? best.code : null
}

/** The length of the longest number that identifies its language: one of three or more words, or a long compound. */
function longestTellingNumber(text: string, tokens: WordToken[], language: NumberLanguage): number {
  const lengths = readSegments(text, tokens, language).map(({ start, end, firstToken, lastToken, value }) => {
    const length = lastToken.end - firstToken.start
    const telling = end - start >= 3 || (language.compound && value >= 100 && length >= 14)
    return telling ? length : 0
  })
  return lengths.reduce((longest, length) => Math.max(longest, length), 0)
}
