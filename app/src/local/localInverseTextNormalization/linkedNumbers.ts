import type { NumberSegment } from './numberLanguage'
import { type Passage, unitFollows } from './passage'
import { commaBetween, joined } from './words'

// A half-converted phrase is misleading ("tweeduizend en 16", "two or 300 people"). If the rules can convert only part
// of a phrase, the whole phrase stays in words.

/**
 * Returns the numbers that must stay in words.
 * @param alone numbers that were handled individually, not as part of a time, decimal or digit run
 * @param written numbers that a rule would convert
 */
export function numbersLeftAsSpoken(
  passage: Passage,
  alone: ReadonlySet<NumberSegment>,
  written: ReadonlyMap<NumberSegment, unknown>,
): NumberSegment[] {
  if (alone.size === 0) return []
  const { segments, language } = passage
  const left = new Set(
    segments.filter((segment) => !written.has(segment) || (alone.has(segment) && besideUnreadWord(passage, segment))),
  )
  const linked: [NumberSegment, NumberSegment][] = []
  for (const [index, b] of segments.entries()) {
    const a = segments[index - 1]
    if (!a || !(alone.has(a) || alone.has(b))) continue
    if (isOneNumber(passage, a, b)) left.add(a).add(b)
    else if (language.links.has(wordsBetween(passage, a, b))) linked.push([a, b])
  }
  for (const [a, b] of linked) if (left.has(a)) left.add(b)
  for (const [a, b] of linked.reverse()) if (left.has(b)) left.add(a)
  return [...left].filter((segment) => alone.has(segment))
}

/** Returns the one or two words that directly link two numbers, or an empty string. */
function wordsBetween({ text, tokens }: Passage, a: NumberSegment, b: NumberSegment): string {
  if (b.start > a.end + 2) return ''
  const words = tokens.slice(a.end, b.start)
  const isUnbroken = [...words, b.firstToken].every((word, place) => joined(text, tokens[a.end - 1 + place], word))
  return isUnbroken ? words.map(({ norm }) => norm).join(' ') : ''
}

/**
 * Whether two segments are one number: "tweeduizend en zestien", "twelve point fifteen", "five thousand, three
 * hundred".
 */
function isOneNumber(passage: Passage, a: NumberSegment, b: NumberSegment): boolean {
  const { and, decimalWord, unwrittenDecimalWords } = passage.language
  if (a.ordinal) return false
  if (commaBetween(passage.text, a.lastToken, b.firstToken)) {
    return a.lastKind === 'scale' && b.value >= 100 && b.value < a.lastScale
  }
  const link = wordsBetween(passage, a, b)
  const fillsZeros = a.value >= 100 && a.value % Math.max(100, 10 ** String(b.value).length) === 0
  return link === decimalWord || unwrittenDecimalWords.has(link) || (fillsZeros && and.has(link))
}

/**
 * Whether the parser skipped part of the phrase: "eine Million zweihunderttausend", "ein bis zwei", "twaalf komma één".
 */
function besideUnreadWord(passage: Passage, segment: NumberSegment): boolean {
  const { text, tokens, language } = passage
  const { compound, decimalWord, links, and } = language
  const { start, end, firstToken, singleDigit } = segment
  const [word = '', link = ''] = [tokens[start - 2]?.norm, tokens[start - 1]?.norm]
  const [next, digit = ''] = [tokens[end]?.norm, tokens[end + 1]?.norm]
  if (next === decimalWord && compound?.articles.has(digit)) return true
  if (!joined(text, tokens[start - 1], firstToken)) return false
  if (compound?.scales.has(link) || (and.has(link) && compound?.scales.has(word))) return true
  const isOne = compound?.articles.has(word) === true
  if (link === decimalWord) return isOne || singleDigit
  // In "ein vor dreißig Jahren gebautes Haus", "ein" is the article.
  return isOne && links.has(link) && (singleDigit || !unitFollows(passage, segment))
}
