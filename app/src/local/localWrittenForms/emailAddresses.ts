import { AFTER, BEFORE } from '../../shared/text/phrases'
import type { WordList } from '../../shared/text/wordList'
import {
  AT_WORDS,
  anyEntry,
  BEFORE_MAILBOX,
  BEFORE_ORDINARY_WORDS,
  CLEAR_TOP_LEVEL,
  DETERMINERS,
  DOT_WORDS,
  DOT_WORDS_AFTER_ORDINARY_AT,
  GERMAN_WORDS,
  HYPHEN_WORDS,
  ORDINARY_WORDS,
  SPACE,
  TOP_LEVEL,
  UNDERSCORE_WORDS,
} from './words'

const spoken = (words: WordList) => `${SPACE}+${anyEntry(words)}${SPACE}+`
const spokenOrWritten = (words: WordList, symbol: string) => `(?:${spoken(words)}|${SPACE}*[${symbol}]${SPACE}*)`

const SEPARATORS = {
  _: spokenOrWritten(UNDERSCORE_WORDS, '_'),
  '-': spokenOrWritten(HYPHEN_WORDS, '-'),
  '.': spokenOrWritten(DOT_WORDS, '.'),
}

/** One side of an address: labels joined by the given symbols, which are tried in that order. */
function addressPart(label: string, symbols: (keyof typeof SEPARATORS)[]) {
  const separators = symbols.map((symbol) => SEPARATORS[symbol])
  const pattern = `${label}(?:(?:${separators.join('|')})${label})*`
  // The lookahead keeps the reading that found the address: "tiret bas" is "_" only if the rest still parses.
  const nextLabel = new RegExp(`(${label})(?:(${separators.join(')|(')}))(?=${pattern}$)`, 'giuy')
  const write = (part: string) =>
    part
      .replace(nextLabel, (_, text: string, ...found: unknown[]) => text + symbols.find((_, index) => found[index]))
      .toLowerCase()
  return { pattern, write }
}

const LOCAL_PART = addressPart('[\\p{L}\\p{N}]+', ['_', '-', '.'])
const DOMAIN = addressPart('[a-z0-9]+', ['-', '.'])

const AT = `${SPACE}+at${SPACE}+`

/** "An article at medium.com", but not the German "Schick das an anna at example.com". */
const ENGLISH_AN = `(?<!${BEFORE}${anyEntry(GERMAN_WORDS)}${AFTER}.*)(?!.*[.]de)an(?=${SPACE}+[aeiou])`

/** "The news at", "I shop at" and "a great article at", but not "the address anna at". */
const AFTER_DETERMINER =
  `(?<=${BEFORE}(?:${anyEntry(BEFORE_ORDINARY_WORDS)}|${ENGLISH_AN}` +
  `|(?:a|the)${SPACE}+(?!${anyEntry(BEFORE_MAILBOX)}${SPACE})\\p{L}+)${SPACE}+)${LOCAL_PART.pattern}`

/** "At" is also an ordinary word: "the news at bbc dot com", "contact us at example dot com". */
const WEBSITE =
  `(?:${AFTER_DETERMINER}|${BEFORE}(?:${anyEntry(ORDINARY_WORDS)}|[\\d.]+))` +
  `${AT}[a-z0-9]+(?:[.]|${spoken(DOT_WORDS_AFTER_ORDINARY_AT)})`

/** "At this point it", "at the dot com company". */
const NO_DOMAIN =
  `${AT}(?:${anyEntry(DETERMINERS)}${SEPARATORS['.']}` +
  `|[a-z0-9]+${SPACE}+point${SPACE}+(?!${anyEntry(CLEAR_TOP_LEVEL)}${AFTER}))`

/** A full stop and a space end a sentence, unless the next word can only be the end of an address. */
const TOP_LEVEL_DOMAIN =
  `(?:(?:${spoken(DOT_WORDS)}|${SPACE}*[.])${anyEntry(TOP_LEVEL)}` +
  `|${SPACE}*[.]${SPACE}+${anyEntry(CLEAR_TOP_LEVEL)})`

const ADDRESS =
  `(?<![\\p{L}\\p{N}@._-])(${LOCAL_PART.pattern})(?!${NO_DOMAIN})${spoken(AT_WORDS)}` +
  `(${DOMAIN.pattern}${TOP_LEVEL_DOMAIN})${AFTER}`

const WEBSITE_OR_ADDRESS = new RegExp(`${WEBSITE}|${ADDRESS}`, 'giu')

/** Kept apart from ADDRESS because under the flag "i", \p{Lu} also matches small letters. */
const SENTENCE_END = /((?<=[\p{L}\p{N}])\.\s+(?=\p{Lu}))/u

const writeInSentence = (sentence: string) =>
  sentence.replace(WEBSITE_OR_ADDRESS, (found, local?: string, domain?: string) =>
    local && domain ? `${LOCAL_PART.write(local)}@${DOMAIN.write(domain)}` : found,
  )

/** Works sentence by sentence, or "Look at this. It works." would become an address in Italy. */
export const writeEmailAddresses = (text: string): string => text.split(SENTENCE_END).map(writeInSentence).join('')
