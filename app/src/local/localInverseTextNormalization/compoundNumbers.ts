import { words } from './lexicon'
import type { NumberSegment } from './numberLanguage'
import { inOneRow, joined, type WordToken } from './words'

// German and Dutch write a number below a million as one word ("zweitausendvierundzwanzig"), so their number words are
// parsed instead of looked up.

interface CompoundReading {
  value: number
  /** The word for hundred or thousand alone. */
  bare: boolean
  ordinal: boolean
}

interface Below100Words {
  zero: string
  ones: string
  /** The forms of 1 to 9 at the start of a compound ("einund…"). */
  unitStems: string
  teens: string
  tens: string
  joiners: (stem: string) => string[]
}

interface CompoundSettings {
  below100: ReadonlyMap<string, number>
  hundred: string
  thousand: string
  /** May directly follow the word for hundred or thousand ("hundertundeins"). */
  innerJoiner?: string
  /** In the order in which they are tried. */
  ordinalSuffixes: string[]
  /** Replacements that turn an irregular ordinal stem into its cardinal. */
  ordinalFixes: [RegExp, string][]
  /** Scale words that are written as separate words. */
  scales: ReadonlyMap<string, number>
  /** Words that are an article, not a number, when they stand alone. */
  articles: ReadonlySet<string>
  /** The article is also the digit 1 ("nul zes één twee"). */
  articleIsDigit?: boolean
  /** Joins a unit and a ten written as separate words ("vier und zwanzig"). */
  joiner: string
}

export interface CompoundRules extends Pick<CompoundSettings, 'scales' | 'articles' | 'articleIsDigit' | 'joiner'> {
  cardinal: (word: string) => CompoundReading | undefined
  word: (word: string) => CompoundReading | undefined
  /** Whether two separate words can form one number: "zwei tausend" can, "drei zehn" is two numbers. */
  combines: (left: string, right: string) => boolean
}

/** Every number word below 100. */
export function buildBelow100({ zero, ones, unitStems, teens, tens, joiners }: Below100Words): Map<string, number> {
  const below100 = new Map([[zero, 0]])
  for (const [place, word] of words(ones).entries()) below100.set(word, place + 1)
  for (const [place, word] of words(teens).entries()) below100.set(word, place + 10)
  for (const [place, ten] of words(tens).entries()) {
    const value = (place + 2) * 10
    below100.set(ten, value)
    for (const [unit, stem] of words(unitStems).entries()) {
      for (const joiner of joiners(stem)) below100.set(stem + joiner + ten, value + unit + 1)
    }
  }
  return below100
}

export function createCompound(settings: CompoundSettings): CompoundRules {
  const { below100, hundred, thousand, innerJoiner, ordinalSuffixes, ordinalFixes } = settings
  const { scales, articles, articleIsDigit, joiner } = settings

  /** Reads `left` × multiplier + `right` around the first multiplier word; both sides may be missing. */
  function around(
    text: string,
    multiplier: string,
    times: number,
    read: (part: string) => number | undefined,
  ): Omit<CompoundReading, 'ordinal'> | undefined {
    const at = text.indexOf(multiplier)
    if (at < 0) {
      const value = read(text)
      return value === undefined ? undefined : { value, bare: false }
    }
    const left = text.slice(0, at)
    let right = text.slice(at + multiplier.length)
    if (innerJoiner && right.startsWith(innerJoiner)) right = right.slice(innerJoiner.length)
    const count = left ? read(left) : 1
    const rest = right ? read(right) : 0
    return count && rest !== undefined ? { value: count * times + rest, bare: !left && !right } : undefined
  }

  const belowThousand = (text: string) => around(text, hundred, 100, (part) => below100.get(part))

  function cardinal(text: string): CompoundReading | undefined {
    const reading = text.includes(thousand)
      ? around(text, thousand, 1000, (part) => belowThousand(part)?.value)
      : belowThousand(text)
    return reading && { ...reading, ordinal: false }
  }

  function word(text: string): CompoundReading | undefined {
    const reading = cardinal(text)
    if (reading) return reading
    for (const suffix of ordinalSuffixes) {
      if (!text.endsWith(suffix) || text.length === suffix.length) continue
      const stem = text.slice(0, -suffix.length)
      const repaired = ordinalFixes.reduce(
        (base, [ending, cardinalEnding]) => base.replace(ending, cardinalEnding),
        stem,
      )
      const ordinal = cardinal(stem) ?? cardinal(repaired)
      if (ordinal) return { ...ordinal, ordinal: true }
    }
    return undefined
  }

  return {
    scales,
    articles,
    articleIsDigit,
    joiner,
    cardinal,
    word,
    combines: (left, right) =>
      left === joiner || [hundred, thousand].some((word) => left.endsWith(word) || right.startsWith(word)),
  }
}

/** Reads the longest number that begins at a word. */
export function parseCompound(
  text: string,
  tokens: WordToken[],
  start: number,
  rules: CompoundRules,
): NumberSegment | undefined {
  const firstToken = tokens[start]
  if (!firstToken) return undefined
  let longest: NumberSegment | undefined
  let total = 0
  let lastScale = Number.POSITIVE_INFINITY
  // The words since the last scale word, concatenated.
  let chunk = ''

  for (let at = start; at < tokens.length; at++) {
    const previous = tokens[at - 1]
    const token = tokens[at]
    if (!token || (at > start && !joined(text, previous, token))) break
    const scale = rules.scales.get(token.norm)
    if (scale !== undefined) {
      const count = rules.cardinal(chunk)
      if (!count || scale >= lastScale) break
      total += count.value * scale
      lastScale = scale
      chunk = ''
    } else {
      if (chunk && previous && token.norm !== rules.joiner && !rules.combines(previous.norm, token.norm)) break
      chunk += token.norm
    }
    // A joiner is part of the number only if the number continues after it.
    if (token.norm === rules.joiner && chunk !== rules.joiner) continue

    const rest = chunk ? rules.word(chunk) : NOTHING
    if (!rest || (lastScale < Number.POSITIVE_INFINITY && rest.value >= 1_000_000)) break
    const alone = at === start
    const value = total + rest.value
    longest = {
      start,
      end: at + 1,
      firstToken,
      lastToken: token,
      value,
      words: at + 1 - start,
      ordinal: rest.ordinal,
      ambiguous: false,
      bare: alone && rest.bare,
      compoundOnly: false,
      lastKind: scale === undefined ? undefined : 'scale',
      lastScale,
      singleDigit: alone && value < 10 && !rest.ordinal,
    }
  }

  const article = longest?.words === 1 && longest.value === 1 && !longest.ordinal && rules.articles.has(firstToken.norm)
  return article && !(rules.articleIsDigit && isReadOut(text, tokens, start, rules)) ? undefined : longest
}

/** Whether an article appears within a number that is read out digit by digit. */
function isReadOut(text: string, tokens: WordToken[], at: number, rules: CompoundRules): boolean {
  const isNumber = (index: number) => (rules.cardinal(tokens[index]?.norm ?? '')?.value ?? 100) < 100
  const [before, article, after] = [tokens[at - 1], tokens[at], tokens[at + 1]]
  const numberAfter = inOneRow(text, article, after) && isNumber(at + 1)
  if (joined(text, article, after) && !numberAfter) return false
  const numberBefore = inOneRow(text, before, article) && isNumber(at - 1)
  return numberBefore || (numberAfter && inOneRow(text, after, tokens[at + 2]) && isNumber(at + 2))
}

const NOTHING: CompoundReading = { value: 0, bare: false, ordinal: false }
