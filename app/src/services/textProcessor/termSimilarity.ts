/** Decides whether recognised words are a misspelling of a glossary term. */
import { distance } from 'fastest-levenshtein'

/** 1 for equal words, 0 for words without a letter in common. */
const similarityScore = (one: string, other: string) => 1 - distance(one, other) / Math.max(one.length, other.length)

/** Short terms must match exactly, because changing one letter usually gives a different word. */
function similarityThreshold(length: number): number {
  if (length <= 5) return 1
  return length <= 8 ? 0.75 : 0.72
}

/** A cheap summary of a word, used to rule it out before computing the edit distance. */
interface Outline {
  length: number
  /** A bit mask of the letters that occur. Different letters may share a bit. */
  letters: number
}

export function outlineOf(word: string): Outline {
  let letters = 0
  for (let index = 0; index < word.length; index++) letters |= 1 << (word.charCodeAt(index) & 31)
  return { length: word.length, letters }
}

/**
 * A fast pre-filter that rejects nearly all pairs. One edit changes the length by at most 1 and the letter mask by at
 * most 2 bits.
 */
export function nearnessTo(term: string): (word: Outline) => boolean {
  const { length, letters } = outlineOf(term)
  const difference = 1 - similarityThreshold(length)
  return (word) => {
    const edits = Math.floor(difference * Math.max(length, word.length))
    return Math.abs(length - word.length) <= edits && countBits(letters ^ word.letters) <= 2 * edits
  }
}

function countBits(bits: number): number {
  let count = 0
  for (let rest = bits; rest; rest &= rest - 1) count++
  return count
}

const SOUND_CODES = new Map(
  ['bfpv', 'cgjkqsxz', 'dt', 'l', 'mn', 'r'].flatMap((letters, index) =>
    [...letters].map((letter) => [letter, String(index + 1)]),
  ),
)

/** A four-character Soundex key; empty if the word has no Latin letters. */
function soundex(word: string): string {
  const [first = '', ...others] = word.normalize('NFD').replace(/[^a-z]/g, '')
  let key = first
  let previous = SOUND_CODES.get(first)
  for (const letter of others) {
    const code = SOUND_CODES.get(letter)
    if (code && code !== previous) key += code
    previous = code
  }
  return key ? key.slice(0, 4).padEnd(4, '0') : ''
}

const figures = (word: string) => word.replace(/\P{N}+/gu, '')

const NEGATING_PREFIXES = ['un', 'in', 'im', 'il', 'ir', 'non', 'dis', 'an', 'a', 'не', 'без', 'бес']
const OPPOSITE_STEMS = [
  ['hypo', 'hyper'],
  ['гипо', 'гипер'],
] as const

/** Whether one word might be the opposite of the other, as with "möglich" and "unmöglich". */
function mayInvertMeaning(term: string, heard: string): boolean {
  const areOpposites = OPPOSITE_STEMS.some(
    ([low, high]) => (term.includes(low) && heard.includes(high)) || (term.includes(high) && heard.includes(low)),
  )
  if (areOpposites) return true
  const [shorter, longer] = term.length <= heard.length ? [term, heard] : [heard, term]
  return NEGATING_PREFIXES.some(
    (prefix) =>
      longer.startsWith(prefix) &&
      !shorter.startsWith(prefix) &&
      similarityScore(longer.slice(prefix.length), shorter) > similarityScore(longer, shorter),
  )
}

/** Plural, case and gender endings. */
const ENDING = /^(?:e|en|er|es|n|s|a|em|i|ie|om|u|y|ów|а|ам|ах|е|ей|ем|и|й|ов|ой|ом|у|ы|ю|я)$/
const VERB_ENDING = /^(?:e|en|est|et|st|t|te|ten)$/

/** Whether the heard word is a form of the term ("Müllers", "containers") or a verb like it ("schneidet", "Schneider"). */
function isInflected(term: string, heard: string): boolean {
  if (heard.startsWith(term)) return ENDING.test(heard.slice(term.length))
  const stem = term.replace(/er$/, '')
  return stem !== term && heard.startsWith(stem) && VERB_ENDING.test(heard.slice(stem.length))
}

interface Phrase {
  words: string[]
  /** The words concatenated. */
  collapsed: string
}

/** Both phrases must be lower case and have the same number of words. */
export function isMisspeltTerm(term: Phrase, heard: Phrase): boolean {
  const score = similarityScore(term.collapsed, heard.collapsed)
  const threshold = similarityThreshold(term.collapsed.length)
  if (score < threshold || figures(term.collapsed) !== figures(heard.collapsed)) return false
  if (isInflected(term.collapsed, heard.collapsed)) return false

  const sound = soundex(term.collapsed)
  if (score < threshold + 0.02 && (!sound || sound !== soundex(heard.collapsed))) return false

  const pairs = term.words.map((word, index) => [word, heard.words[index] ?? ''] as const)
  return (
    (pairs.length === 1 || pairs.every(([word, other]) => similarityScore(word, other) >= 0.5)) &&
    !pairs.some(([word, other]) => mayInvertMeaning(word, other))
  )
}
