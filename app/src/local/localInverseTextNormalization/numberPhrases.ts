/*
 * Turns a tokenized text into a list of number segments, scanning left to right. Languages with
 * compound rules delegate each position to the compound parser; the others look up one entry at a
 * time and feed it to a running sum, which either accepts the word or ends the number. The sum
 * works in groups below a thousand: small words fill the current group, and a scale word
 * multiplies it into the total and opens a new one.
 */
import { parseCompound } from './compoundNumbers'
import type { LexiconEntry } from './lexicon'
import type { LexiconRead, NumberLanguage, NumberSegment } from './numberLanguage'
import { joined, type WordToken } from './words'

function readLexicon(language: NumberLanguage, text: string, tokens: WordToken[], index: number): LexiconRead {
  const { percent, readEntry, lexicon } = language
  const token = tokens[index]
  if (!token) return { width: 1 }
  const previous = tokens[index - 1]
  // Returning no entry makes the word end the phrase or be skipped, so a "hundred" that means per
  // cent never adds to a value.
  if (percent?.words.has(token.norm) && previous?.norm === percent.previous && joined(text, previous, token)) {
    return { width: 1 }
  }
  return readEntry?.(text, tokens, index) ?? { entry: lexicon?.get(token.norm), width: 1 }
}

/** The parser's position within a group of three digits. */
type Position = 'open' | 'hundreds' | 'tens' | 'units'

/**
 * A ten leaves room for a digit, while a digit or teen fills the group.
 */
const POSITION_AFTER = { digit: 'units', teen: 'units', ten: 'tens', hundreds: 'hundreds' } as const

/** Adds up the words of one number. */
class NumberSum {
  private total = 0
  private group = 0
  private position: Position = 'open'
  private groupHasMultiplier = false
  /**
   * Infinity lets the first scale word be of any size; each later one must be smaller.
   */
  private lastScale = Number.POSITIVE_INFINITY
  private last: LexiconEntry | undefined

  get value() {
    return this.total + this.group
  }

  get smallestScale() {
    return this.lastScale
  }

  /** Adds the next word. Returns false if it cannot continue the number. */
  add(entry: LexiconEntry): boolean {
    if (!this.accepts(entry)) return false
    // A multiplier that opens the number counts as one of itself, so "hundred" is 100. In "two
    // hundred thousand" the group goes from 2 to 200, then adds 200,000 to the total.
    const spoken = this.last ? this.group : 1
    this.last = entry
    switch (entry.kind) {
      case 'zero':
        break
      case 'mul':
        this.group = spoken * entry.value
        this.position = 'hundreds'
        this.groupHasMultiplier = true
        break
      case 'scale':
        this.closeGroup(spoken * entry.value, entry.value)
        break
      case 'thousands':
        this.closeGroup(entry.value, 1000)
        break
      default:
        this.group += entry.value
        // With `dix`, 10 still leaves the units free, so "dix-sept" gives 10 + 7.
        this.position = POSITION_AFTER[entry.dix ? 'ten' : entry.kind]
    }
    return true
  }

  private accepts({ kind, value }: LexiconEntry): boolean {
    const afterScale = this.last?.kind === 'scale' || this.last?.kind === 'thousands'
    switch (kind) {
      case 'zero':
      case 'thousands':
        return this.last === undefined
      case 'digit':
        return this.position !== 'units'
      case 'teen':
        // "soixante-douze" is 60 + 12, allowed only directly after a `vig` entry.
        if (this.position === 'tens') return this.last?.vig === true
        return this.position !== 'units'
      case 'ten':
        return this.position === 'open' || this.position === 'hundreds'
      case 'hundreds':
        return this.position === 'open'
      case 'mul':
        return !this.groupHasMultiplier && !afterScale
      case 'scale':
        return value < this.lastScale && !afterScale
    }
  }

  private closeGroup(value: number, scale: number) {
    this.total += value
    this.group = 0
    this.position = 'open'
    this.lastScale = scale
    this.groupHasMultiplier = false
  }
}

/** Reads the number starting at a word, stopping at the first word that cannot continue it. */
function parseGeneric(
  text: string,
  tokens: WordToken[],
  start: number,
  language: NumberLanguage,
): NumberSegment | undefined {
  const { connector, compoundOrdinals } = language
  const sum = new NumberSum()
  const read: LexiconEntry[] = []
  // `end` moves only after an accepted word, so a connector that leads nowhere stays outside the
  // segment.
  let end = start
  let at = start
  while (at < tokens.length) {
    if (at > start && !joined(text, tokens[at - 1], tokens[at])) break
    const last = read.at(-1)
    if (connector && last && !last.ordinal && tokens[at]?.norm === connector.word && connector.after.has(last.kind)) {
      const following = joined(text, tokens[at], tokens[at + 1])
        ? readLexicon(language, text, tokens, at + 1).entry
        : undefined
      if (!following || !connector.before.has(following.kind)) break
      at++
    }
    const { entry, width } = readLexicon(language, text, tokens, at)
    if (!entry) break
    // An ordinal normally closes the number; here ordinal 20 may still take ordinal 5 to make 25.
    const ordinalGoesOn = compoundOrdinals && last?.kind === 'ten' && entry.ordinal && entry.kind === 'digit'
    if (last?.ordinal && !ordinalGoesOn) break
    // Must stay the last check, because accepting a word already changes the sum.
    if (!sum.add(entry)) break
    read.push(entry)
    at += width
    end = at
    // Zero stands alone, so digits read out after it become separate segments.
    if (entry.kind === 'zero') break
  }

  const firstToken = tokens[start]
  const lastToken = tokens[end - 1]
  const last = read.at(-1)
  // When nothing was read, `lastToken` may be the word before `start`, so `last` is what rules
  // that case out.
  if (!firstToken || !lastToken || !last) return undefined
  const alone = read.length === 1
  return {
    start,
    end,
    firstToken,
    lastToken,
    value: sum.value,
    words: read.length,
    ordinal: last.ordinal === true,
    ambiguous: read.some((entry) => entry.ambiguous),
    bare: alone && (last.kind === 'mul' || last.kind === 'scale') && !last.bareOk,
    compoundOnly: read.some((entry) => entry.compoundOnly),
    lastKind: last.kind,
    lastScale: sum.smallestScale,
    singleDigit: alone && (last.kind === 'digit' || last.kind === 'zero'),
  }
}

/** Reads every number phrase of the text, from left to right. */
export function readSegments(text: string, tokens: WordToken[], language: NumberLanguage): NumberSegment[] {
  const { compound } = language
  const segments: NumberSegment[] = []
  for (let at = 0; at < tokens.length; ) {
    const segment = compound ? parseCompound(text, tokens, at, compound) : parseGeneric(text, tokens, at, language)
    if (segment) segments.push(segment)
    // The word that stopped one number may start the next: "nineteen ninety nine" yields 19 and
    // 99.
    at = segment?.end ?? at + 1
  }
  return segments
}
