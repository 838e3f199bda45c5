/** Decides whether a finished dictation still needs the text model. Every rule can only add a reason to run it. */
import { resolveLocalSpeechLanguage } from '../shared/localSpeechLanguages'
import {
  hasDoubledWord,
  hasEllipsis,
  hasRestart,
  hasSelfCorrection,
  likelyEmailDetected,
  likelyListDetected,
} from '../shared/text/cleanupSignals'
import { countWords } from '../shared/text/phrases'
import { guessTextLanguage } from '../shared/text/textLanguageGuess'
import { alternatives, type WordList } from '../shared/text/wordList'
import { LANGUAGE_FILLERS } from './localCleanupLanguages'

export interface LocalCleanupDecision {
  /** A rule found something to clean. */
  run: boolean
  /** The codes of those rules joined by commas, or "clean_text". */
  reason: string
  language: string | null
  /** Whether the rules know the language well enough to be trusted when they find nothing. */
  maySkip: boolean
  words: number
}

const LONG_TEXT_WORDS = 40
const UNPUNCTUATED_WORDS = 12
const RUN_ON_WORDS = 25

const asWholeWord = (words: WordList) => new RegExp(`(?<!\\p{L})${alternatives(words)}(?!\\p{L})`, 'iu')

function betweenPauses(words: WordList): RegExp {
  const word = alternatives(words)
  return new RegExp(`(?:^|[,.;!?…—–]\\s*)${word}\\s*[,—–…]|,\\s*${word}\\s*[,.!?…]`, 'iu')
}

const SOFT_FILLERS = new Map(
  Object.entries(LANGUAGE_FILLERS).map(([language, { anywhere, paused }]) => [
    language,
    [...(anywhere ? [asWholeWord(anywhere)] : []), betweenPauses(paused)],
  ]),
)

const SPOKEN_SYMBOLS = asWholeWord('slash|underscore|hashtag|слэш|слеш|нижнее подчеркивание|schrägstrich|unterstrich')

export const LOCAL_SKIP_LANGUAGES: ReadonlySet<string> = new Set(SOFT_FILLERS.keys())

/** @param options.language the speech language; with "auto" it is guessed from the text */
export function decideLocalCleanup(text: string, options: { language?: string } = {}): LocalCleanupDecision {
  const value = text.trim()
  const speechLanguage = resolveLocalSpeechLanguage(options.language)
  const language = speechLanguage === 'auto' ? guessTextLanguage(value) : speechLanguage
  const words = countWords(value)
  // The final mark may have been added by the deterministic cleanup, so it does not count as punctuation.
  const body = value.replace(/[.!?…]+$/, '')

  const findings = {
    language_unknown: !language,
    long_text: words >= LONG_TEXT_WORDS,
    self_correction: hasSelfCorrection(value),
    restart: hasRestart(value),
    doubled_word: hasDoubledWord(value),
    filler: SOFT_FILLERS.get(language ?? '')?.some((filler) => filler.test(value)),
    ellipsis: hasEllipsis(value),
    likely_list: likelyListDetected(value),
    likely_email: likelyEmailDetected(value),
    no_punctuation: words >= UNPUNCTUATED_WORDS && !/[,.;:!?…]/.test(body),
    run_on: body.split(/[,.;:!?…\n—–]+/).some((stretch) => countWords(stretch) > RUN_ON_WORDS),
    spoken_symbols: SPOKEN_SYMBOLS.test(value),
    mixed_scripts: /\p{Script=Latin}/u.test(value) && /\p{Script=Cyrillic}/u.test(value),
  }
  const reasons = Object.entries(findings).flatMap(([code, isFound]) => (isFound ? code : []))
  return {
    run: reasons.length > 0,
    reason: reasons.join() || 'clean_text',
    language,
    maySkip: LOCAL_SKIP_LANGUAGES.has(language ?? ''),
    words,
  }
}

const wordsOf = (text: string) => (text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []).join(' ')

/** Whether two texts differ in more than punctuation, case and layout. */
export const changedWords = (before: string, after: string): boolean => wordsOf(before) !== wordsOf(after)
