import type { CompoundRules } from './compoundNumbers'
import type { Lexicon, LexiconEntry, NumberKind } from './lexicon'
import type { WordToken } from './words'

/** A number phrase read from the words of a text. */
export interface NumberSegment {
  /** Index of its first word, and of the first word behind it. */
  start: number
  end: number
  firstToken: WordToken
  lastToken: WordToken
  value: number
  /** Number words read; the connectors between them do not count. */
  words: number
  ordinal: boolean
  ambiguous: boolean
  /** A lone word for hundred, thousand or more. */
  bare: boolean
  compoundOnly: boolean
  lastKind?: NumberKind
  /** The last scale word used, Infinity when there is none. */
  lastScale: number
  /** One word worth 0 to 9. */
  singleDigit: boolean
}

/** The words around a number that stands alone. */
export interface NumberContext {
  tokens: WordToken[]
  previous?: WordToken
  next?: WordToken
  /** The word behind `next`. */
  after?: WordToken
  /** A hyphen glues another word to the number. */
  hyphenated: boolean
  /** The normalised last word of the number itself. */
  rawWord: string
}

/** What stands for a number word in the text, and over how many tokens. */
export interface LexiconRead {
  entry?: LexiconEntry
  width: number
}

/** The one word that may stand inside a number ("one hundred and five"). */
export interface ConnectorRule {
  word: string
  after: ReadonlySet<NumberKind>
  before: ReadonlySet<NumberKind>
}

/** A word for hundred that means per cent behind `previous`. */
export interface PercentRule {
  previous: string
  words: ReadonlySet<string>
}

/** Times spoken as hour, clock word, minute. */
export interface ClockRule {
  words: ReadonlySet<string>
  format: (hour: number, minute: number) => string
}

/** Decimals whose decimal word the recogniser wrote as a comma ("vier, acht Millimol"). */
export interface SplitDecimalRule {
  units: ReadonlySet<string>
  /** Words that number something ("Segment sechs"); their number is no whole of a decimal. */
  labels: ReadonlySet<string>
}

/** The words and rules of one language. An absent rule is switched off. */
export interface NumberLanguage {
  /** Languages that write a number as several words read it from a lexicon, the others by `compound`. */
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

  /** Whether the word behind a number is a unit. */
  units: (word: string) => boolean
  /** Units of several words or with dots, matched at the start of the text behind a number. */
  unitsRaw?: RegExp

  timePrepositions: ReadonlySet<string>
  /** Hours end at twelve, and a.m. or p.m. makes a time without a preposition. */
  twelveHourClock?: boolean
  clock?: ClockRule
  /** Two numbers may be a year ("nineteen ninety nine"). */
  yearPairs?: boolean
  dayBeforeMonth?: (context: NumberContext) => boolean
  /** Whether an ordinal, told by its last word, may be the hour of a time. */
  ordinalHour?: (word: string) => boolean
  /** The written form of an ordinal; nothing when it stays as spoken. */
  ordinal: (segment: NumberSegment, context: NumberContext) => string | undefined
  splitDecimal?: SplitDecimalRule

  /** Whether the article before a number belongs to it ("a hundred and twenty"). */
  takesArticle?: (segment: NumberSegment, context: NumberContext) => boolean
  /** Whether the words around a number keep it as spoken ("a few hundred thousand"). */
  staysSpoken?: (segment: NumberSegment, context: NumberContext) => boolean
  /** Words for "and" between two numbers. */
  and: ReadonlySet<string>
  /** What ties two numbers, so that figures suit both or neither ("two or three hundred", "ten past three"). */
  links: ReadonlySet<string>
  /** Words between the parts of a number which no rule writes ("version twelve dot five", "три целых пять десятых"). */
  unwrittenDecimalWords: ReadonlySet<string>
}
