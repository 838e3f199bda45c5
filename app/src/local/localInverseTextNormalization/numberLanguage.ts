import type { CompoundRules } from './compoundNumbers'
import type { Lexicon, LexiconEntry, NumberKind } from './lexicon'
import type { WordToken } from './words'

/** A number phrase read from the words of a text. */
export interface NumberSegment {
  /** The index of its first word; `end` is the index after its last word. */
  start: number
  end: number
  firstToken: WordToken
  lastToken: WordToken
  value: number
  /** How many number words it has, not counting connectors. */
  words: number
  ordinal: boolean
  ambiguous: boolean
  /** A lone word for hundred, thousand or more. */
  bare: boolean
  compoundOnly: boolean
  lastKind?: NumberKind
  /** The last scale word used, Infinity when there is none. */
  lastScale: number
  /** A single word with a value from 0 to 9. */
  singleDigit: boolean
}

/** The words around a number that stands alone. */
export interface NumberContext {
  tokens: WordToken[]
  previous?: WordToken
  next?: WordToken
  /** The word after `next`. */
  after?: WordToken
  /** A hyphen attaches another word to the number. */
  hyphenated: boolean
  /** The normalised last word of the number itself. */
  rawWord: string
}

/** The lexicon entry found at a position, and how many tokens it covers. */
export interface LexiconRead {
  entry?: LexiconEntry
  width: number
}

/** The one word that may appear inside a number ("one hundred and five"). */
interface ConnectorRule {
  word: string
  after: ReadonlySet<NumberKind>
  before: ReadonlySet<NumberKind>
}

/** A word for hundred that means "per cent" after `previous`. */
interface PercentRule {
  previous: string
  words: ReadonlySet<string>
}

/** Times spoken as hour, clock word, minute. */
interface ClockRule {
  words: ReadonlySet<string>
  format: (hour: number, minute: number) => string
}

/** Decimals whose decimal word the recogniser wrote as a comma ("vier, acht Millimol"). */
export interface SplitDecimalRule {
  units: ReadonlySet<string>
  /** Words that label something with a number ("Segment sechs"); that number never starts a decimal. */
  labels: ReadonlySet<string>
}

/** The words and rules of one language. An absent rule is switched off. */
export interface NumberLanguage {
  /** Languages that write a number as several words use `lexicon`; the others use `compound`. */
  lexicon?: Lexicon
  compound?: CompoundRules
  readEntry?: (text: string, tokens: WordToken[], index: number) => LexiconRead
  percent?: PercentRule
  connector?: ConnectorRule
  /** An ordinal ten may be followed by an ordinal digit ("dwudziestego piątego"). */
  compoundOrdinals?: boolean

  decimalWord?: string
  decimalSeparator: string
  groupSeparator: string

  /** Whether the word after a number is a unit. */
  units: (word: string) => boolean
  /** Units with several words or with dots, matched against the text directly after a number. */
  unitsRaw?: RegExp

  timePrepositions: ReadonlySet<string>
  /** Hours go up to twelve, and a.m. or p.m. marks a time even without a preposition. */
  twelveHourClock?: boolean
  clock?: ClockRule
  /** Two numbers may be a year ("nineteen ninety nine"). */
  yearPairs?: boolean
  /** After these, two numbers are a price, whose currency is unknown ("it costs nineteen ninety five"). */
  priceVerbs?: ReadonlySet<string>
  dayBeforeMonth?: (context: NumberContext) => boolean
  /** Whether an ordinal ending in this word can be the hour of a time. */
  ordinalHour?: (word: string) => boolean
  /** Returns the written form of an ordinal, or undefined to leave it in words. */
  ordinal: (segment: NumberSegment, context: NumberContext) => string | undefined
  splitDecimal?: SplitDecimalRule

  /** Whether the article before a number belongs to it ("a hundred and twenty"). */
  takesArticle?: (segment: NumberSegment, context: NumberContext) => boolean
  /** Whether the surrounding words require the number to stay in words ("a few hundred thousand"). */
  staysSpoken?: (segment: NumberSegment, context: NumberContext) => boolean
  /** Words for "and" between two numbers. */
  and: ReadonlySet<string>
  /** Words that link two numbers, so that both or neither are converted ("two or three hundred", "ten past three"). */
  links: ReadonlySet<string>
  /** Decimal words that no rule converts ("version twelve dot five", "три целых пять десятых"). */
  unwrittenDecimalWords: ReadonlySet<string>
}
