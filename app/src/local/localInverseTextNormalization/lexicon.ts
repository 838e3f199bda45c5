import { norm } from './words'

/** A word's role in a number, which determines what may follow it. */
export type NumberKind =
  | 'zero'
  | 'digit'
  /** A single word for 10 to 99 that a digit cannot follow. */
  | 'teen'
  /** A multiple of ten that a digit may follow. */
  | 'ten'
  /** 100 to 900 in one word. */
  | 'hundreds'
  /** The word for hundred, which multiplies the number before it. */
  | 'mul'
  /** Thousand, million, billion: closes a group of three digits. */
  | 'scale'
  /** A whole number of thousands in one word ("двухтысячный"). */
  | 'thousands'

export interface LexiconEntry {
  value: number
  kind: NumberKind
  ordinal?: boolean
  /** Also has a common non-numeric meaning. */
  ambiguous?: boolean
  /** A word for hundred, thousand or more that counts as a number even on its own. */
  bareOk?: boolean
  /** A number only as part of a longer one ("unième"). */
  compoundOnly?: boolean
  /** A teen that a digit may follow ("dix-sept"). */
  dix?: boolean
  /** A multiple of ten that a teen may follow ("soixante-douze"). */
  vig?: boolean
}

export type Lexicon = Map<string, LexiconEntry>

/** Splits a whitespace-separated list of words. */
export const words = (list: string): string[] => list.trim().split(/\s+/)

export const wordSet = (list: string): ReadonlySet<string> => new Set(words(list))

/** Combines a stem with each ending in a list; "-" means no ending. */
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
 * Adds words with the same value; the kind is derived from the value unless given. An existing entry is never
 * overwritten, so the order of calls matters.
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

/** Adds words whose values start at `from` and increase by `step`. */
export function addSeries(
  lexicon: Lexicon,
  series: string,
  { from, step = 1, ...rules }: EntryRules & { from: number; step?: number },
) {
  for (const [place, word] of words(series).entries()) addAll(lexicon, word, from + place * step, rules)
}
