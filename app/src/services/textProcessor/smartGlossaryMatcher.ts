/** Restores the user's terms where a recogniser split, misspelt or miscapitalised them. */
import { type GlossaryTerm, type HeardWord, readTerm, readWords } from './glossaryTerms'
import { isMisspeltTerm, nearnessTo, outlineOf } from './termSimilarity'

interface GlossaryReplacement {
  start: number
  end: number
  replacement: string
}

/** When several terms match the same word, the earliest in the list wins. */
export function applySmartGlossaryCorrections(text: string, smartGlossary: unknown[] = []): string {
  const terms = Array.isArray(smartGlossary) ? smartGlossary.flatMap((item) => readTerm(item) ?? []) : []
  if (!text || !terms.length) return text

  const words = readWords(text)
  const replacements: GlossaryReplacement[] = []
  const take = (run: HeardWord[], term: GlossaryTerm) => {
    if (!canJoin(run, term)) return
    const replacement = replace(text, run, term)
    if (!replacement) return
    for (const word of run) word.isTaken = true
    replacements.push(replacement)
  }
  for (const { run, term } of findSpelled(words, terms)) take(run, term)
  for (const { run, term } of findMisspelt(words, terms)) take(run, term)

  let result = ''
  let position = 0
  for (const { start, end, replacement } of replacements.sort((one, other) => one.start - other.start)) {
    result += text.slice(position, start) + replacement
    position = end
  }
  return result + text.slice(position)
}

const PLAIN_GAP = /^(?:[ \t\u00a0]+|-)$/

/** Whether the words are still unmatched and separated only by spaces, a hyphen or the term's own separators. */
const canJoin = (run: HeardWord[], { gaps }: GlossaryTerm) =>
  run.every((word, index) => !word.isTaken && (index === 0 || PLAIN_GAP.test(word.gap) || gaps.has(word.gap)))

/** Extends the match over the term's own punctuation if the text already has it, so that it is not doubled. */
function replace(
  text: string,
  run: HeardWord[],
  { display, collapsed, opening, closing }: GlossaryTerm,
): GlossaryReplacement | undefined {
  let [start, end] = [run[0]?.start ?? 0, run.at(-1)?.end ?? 0]
  if (text.endsWith(opening, start)) start -= opening.length
  if (text.startsWith(closing, end)) end += closing.length
  // A one-letter term needs its punctuation: a plain "C" must not become "C++".
  if (collapsed.length === 1 && end - start < display.length) return undefined
  return { start, end, replacement: display }
}

interface Finding {
  run: HeardWord[]
  term: GlossaryTerm
}

/** Finds runs of words that spell a term exactly, however they are split. */
function findSpelled(words: HeardWord[], terms: GlossaryTerm[]): Finding[] {
  const joined = words.map((word) => word.folded).join('')
  const wordAfter = new Map(words.map(({ offset, folded }, index) => [offset + folded.length, index + 1]))
  const lengths = new Set(terms.map((term) => term.collapsed.length))
  const runs = new Map<string, HeardWord[][]>(terms.map((term) => [term.collapsed, []]))
  for (const [first, { offset }] of words.entries()) {
    for (const length of lengths) {
      const end = wordAfter.get(offset + length)
      if (end) runs.get(joined.slice(offset, offset + length))?.push(words.slice(first, end))
    }
  }
  return terms.flatMap((term) => {
    const mostPieces = Math.max(term.words.length + 2, term.collapsed.length / 3)
    const spelled = (runs.get(term.collapsed) ?? []).filter(
      // "She'll" is not the term "Shell".
      (run) => run.length <= Math.ceil(mostPieces) && (term.hasApostrophe || !run.some((word) => word.hasApostrophe)),
    )
    return spelled.map((run) => ({ run, term }))
  })
}

/** Finds runs that have as many words as a term and are a close misspelling of it. */
function findMisspelt(words: HeardWord[], terms: GlossaryTerm[]): Finding[] {
  const sizes = new Set(terms.map((term) => term.words.length))
  const candidates = new Map(Array.from(sizes, (size) => [size, readCandidates(words, size)]))
  return terms.flatMap((term) => {
    const near = (candidates.get(term.words.length) ?? []).filter(nearnessTo(term.collapsed))
    return near.filter((heard) => isMisspeltTerm(term, heard)).map(({ run }) => ({ run, term }))
  })
}

const readCandidates = (words: HeardWord[], size: number) =>
  words.slice(size - 1).flatMap((_, first) => {
    const run = words.slice(first, first + size)
    // "Katrin's" and "l'Aspirine" are one letter away from a term, but replacing them would delete the "'s" or "l'".
    if (run.some((word) => word.hasApostrophe)) return []
    const folded = run.map((word) => word.folded)
    const collapsed = folded.join('')
    return { run, words: folded, collapsed, ...outlineOf(collapsed) }
  })
