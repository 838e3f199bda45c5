import { norm } from './words'

/** A word's place in a number; the reader decides by it what may follow. */
export type NumberKind =
  | 'zero'
  | 'digit'
  /** 10 to 99 in one word that no digit follows. */
  | 'teen'
  /** A multiple of ten that a digit may follow. */
  | 'ten'
  /** 100 to 900 in one word. */
  | 'hundreds'
  /** The word for hundred, which multiplies what was said before it. */
  | 'mul'
  /** Thousand, million, billion: closes a group of three digits. */
  | 'scale'
  /** A whole number of thousands in one word ("двухтысячный"). */
  | 'thousands'

export interface LexiconEntry {
  value: number
  kind: NumberKind
  ordinal?: boolean
  /** Also a common noun. */
  ambiguous?: boolean
  /** A word for hundred, thousand or more that is a number when it stands alone. */
  bareOk?: boolean
  /** A number only as part of a longer one ("unième"). */
  compoundOnly?: boolean
  /** A teen that a digit may follow ("dix-sept"). */
  dix?: boolean
  /** A multiple of ten that a teen may follow ("soixante-douze"). */
  vig?: boolean
}

export type Lexicon = Map<string, LexiconEntry>

/** Splits a list of words written as one text. */
export const words = (list: string): string[] => list.trim().split(/\s+/)

export const wordSet = (list: string): ReadonlySet<string> => new Set(words(list))

/** A stem with each ending of a list; "-" stands for no ending. */
export const inflect = (stem: string, endings: string): string =>
  words(endings)
    .map((ending) => (ending === '-' ? stem : stem + ending))
    .join(' ')

const kindOf = (value: number): NumberKind => {
  if (value >= 1000) return 'scale'
  if (value >= 100) return 'hundreds'
  if (value >= 20) return 'ten'
  if (value >= 10) return 'teen'
  return value > 0 ? 'digit' : 'zero'
}

type EntryRules = Omit<LexiconEntry, 'value' | 'kind'> & { kind?: NumberKind }

/**
 * Adds the words of a list with one meaning; their kind follows from the value unless it is given.
 * A word that is present keeps its first meaning, so the order of the calls counts.
 */
export function addAll(
  lexicon: Lexicon,
  list: string,
  value: number,
  { kind = kindOf(value), ...flags }: EntryRules = {},
) {
  for (const word of words(list)) {
    const key = norm(word)
    if (!lexicon.has(key)) lexicon.set(key, { value, kind, ...flags })
  }
}

/** Adds lists of words, each with its value. */
export function addForms(lexicon: Lexicon, forms: readonly [value: number, list: string][], rules?: EntryRules) {
  for (const [value, list] of forms) addAll(lexicon, list, value, rules)
}

/** Adds words that count on from the first value in equal steps. */
export function addSeries(
  lexicon: Lexicon,
  series: string,
  { from, step = 1, ...rules }: EntryRules & { from: number; step?: number },
) {
  for (const [place, word] of words(series).entries()) addAll(lexicon, word, from + place * step, rules)
}
