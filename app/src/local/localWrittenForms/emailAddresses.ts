import { AFTER, BEFORE } from '../../shared/text/phrases'
import type { WordList } from '../../shared/text/wordList'
import {
  AT_WORDS,
  anyEntry,
  CLEAR_AT_WORDS,
  CLEAR_DOT_WORDS,
  CLEAR_SEPARATORS,
  CLEAR_TOP_LEVEL,
  DETERMINERS,
  DOT_WORDS,
  ENGLISH_DETERMINERS,
  FRENCH_TOP_LEVEL,
  HYPHEN_WORDS,
  INTRODUCTIONS,
  INTRODUCTIONS_BY_LANGUAGE,
  JOINERS,
  MAIL_SERVICES,
  NO_MAILBOX,
  SPACE,
  TOP_LEVEL,
  UNDERSCORE_WORDS,
  WEBSITE_OPENERS,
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

const FRENCH_END = `${SPACE}+point${SPACE}+${anyEntry(FRENCH_TOP_LEVEL)}${AFTER}`

/** "At" is also an ordinary word: "at this point it", "at the dot com company", "contact us at example dot com". */
const ORDINARY_AT =
  `(?<=${BEFORE}${anyEntry(NO_MAILBOX)})${SPACE}+at${SPACE}` +
  `|${SPACE}+at${SPACE}+(?:${anyEntry(DETERMINERS)}${SEPARATORS['.']}` +
  `|(?:one|[a-z0-9]+(?!${FRENCH_END}))${SPACE}+point${SPACE})`

/** A full stop and a space end a sentence, unless the next word can only be the end of an address. */
const TOP_LEVEL_DOMAIN =
  `(?:(?:${spoken(DOT_WORDS)}|${SPACE}*[.])${anyEntry(TOP_LEVEL)}` +
  `|${SPACE}*[.]${SPACE}+${anyEntry(CLEAR_TOP_LEVEL)})`

const ADDRESS =
  `(?<![\\p{L}\\p{N}@._-])(${LOCAL_PART.pattern})(?!${ORDINARY_AT})${spoken(AT_WORDS)}` +
  `(${DOMAIN.pattern}${TOP_LEVEL_DOMAIN})${AFTER}`
const ONE_ADDRESS = new RegExp(ADDRESS, 'giu')
const ADDRESSES = new RegExp(`${ADDRESS}(?:(?:,|${SPACE}+${anyEntry(JOINERS)})${SPACE}+${ADDRESS})*`, 'giu')

const SIGN_WITHIN = new RegExp(
  [
    // Said only in languages in which "at" is no word.
    spoken(CLEAR_AT_WORDS),
    spoken(CLEAR_DOT_WORDS),
    // A name of several parts, but no "version 2.0 at" and no "check-in at".
    `\\p{L}[\\p{L}\\p{N}]*(?:[._]|${spoken(CLEAR_SEPARATORS)})[\\p{L}\\p{N}]+${SPACE}+at${SPACE}`,
    FRENCH_END,
  ].join('|'),
  'iu',
)

const MAIL_SERVICE = new RegExp(`${SPACE}at${SPACE}+${anyEntry(MAIL_SERVICES)}${AFTER}`, 'iu')
const DETERMINER_BEFORE = new RegExp(`$(?<=${BEFORE}${anyEntry(ENGLISH_DETERMINERS)}${SPACE}+)`, 'iu')

const UP_TO_FOUR_WORDS = `(?:${SPACE}+[\\p{L}\\p{N}-]+){0,4}`
const INTRODUCTION = [
  `${anyEntry(INTRODUCTIONS)}\\p{L}*[:,]?`,
  ...Object.values(INTRODUCTIONS_BY_LANGUAGE).map(
    ({ words, links }) => `${anyEntry(words)}[\\p{L}-]*${UP_TO_FOUR_WORDS}${SPACE}+${anyEntry(links)}`,
  ),
].join('|')
/** Looks back from the end, which is much faster in a long text than looking for an introduction from its start. */
const SIGN_BEFORE = new RegExp(`$(?<=${BEFORE}(?:${INTRODUCTION})${SPACE}+)`, 'iu')

const CLAUSE_START = /(?:^|[\n,;:.!?])\s*$/u
const CLAUSE_END = /^[ \t]*(?:$|[\n,;:.!?])/u
const WEBSITE = new RegExp(`^${anyEntry(WEBSITE_OPENERS)}${SPACE}+at${SPACE}`, 'iu')

/** "At" also names a website, as in "the news at bbc dot com", so an address needs a sign that it is one. */
const isAddress = (before: string, found: string, after: string) =>
  SIGN_WITHIN.test(found) ||
  (MAIL_SERVICE.test(found) && !DETERMINER_BEFORE.test(before)) ||
  SIGN_BEFORE.test(before) ||
  (CLAUSE_START.test(before) && CLAUSE_END.test(after) && !WEBSITE.test(found))

const writeAddress = (_: string, local: string, domain: string) => `${LOCAL_PART.write(local)}@${DOMAIN.write(domain)}`

const writeInSentence = (sentence: string) =>
  sentence.replace(ADDRESSES, (found, ...groups) => {
    const start: number = groups.at(-2)
    const isOne = isAddress(sentence.slice(0, start), found, sentence.slice(start + found.length))
    return isOne ? found.replace(ONE_ADDRESS, writeAddress) : found
  })

/** Kept apart from ADDRESS because under the flag "i", \p{Lu} also matches small letters. */
const SENTENCE_END = /((?<=[\p{L}\p{N}])\.\s+(?=\p{Lu}))/u

/** Works sentence by sentence, or "Look at this. It works." would become an address in Italy. */
export const writeEmailAddresses = (text: string): string => text.split(SENTENCE_END).map(writeInSentence).join('')
