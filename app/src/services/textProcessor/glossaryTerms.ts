/** Tokenises and normalises texts and terms for the Smart Glossary. */

const WORD = /[\p{L}\p{M}\p{N}]+(?:'[\p{L}\p{M}\p{N}]+)*/gu

export interface HeardWord {
  start: number
  end: number
  /** The text between the previous word and this one. */
  gap: string
  /** In lower case, without apostrophes. */
  folded: string
  hasApostrophe: boolean
  /** The word's offset in the concatenation of all folded words. */
  offset: number
  /** Whether a term has already matched it. */
  isTaken: boolean
}

export function readWords(text: string): HeardWord[] {
  let [position, offset] = [0, 0]
  return Array.from(text.matchAll(WORD), ({ 0: written, index: start }) => {
    const end = start + written.length
    const gap = text.slice(position, start)
    const folded = collapseTerm(written)
    const word = { start, end, gap, folded, hasApostrophe: written.includes("'"), offset, isTaken: false }
    position = end
    offset += folded.length
    return word
  })
}

/** Lower-cases the text and replaces punctuation with single spaces. Accents are kept. */
const normalizeTerm = (text: string) =>
  text
    .normalize('NFC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim()

/** Keeps only letters and digits, so "Git-Hub" and "github" are equal. */
const collapseTerm = (text: string) => normalizeTerm(text).replaceAll(' ', '')

export interface GlossaryTerm {
  /** The term as the user wrote it; this form is inserted. */
  display: string
  words: string[]
  collapsed: string
  hasApostrophe: boolean
  /** The separators between its words. */
  gaps: Set<string>
  /** The term's own punctuation before its first word and after its last: ".NET", "C++". */
  opening: string
  closing: string
}

/** Returns undefined for an item without a letter or digit. */
export function readTerm(item: unknown): GlossaryTerm | undefined {
  const display = typeof item === 'string' ? item.trim() : ''
  const written = readWords(display)
  const [first, ...others] = written
  if (!first) return undefined
  return {
    display,
    words: normalizeTerm(display).split(' '),
    collapsed: collapseTerm(display),
    hasApostrophe: written.some((word) => word.hasApostrophe),
    gaps: new Set(others.map((word) => word.gap)),
    opening: first.gap,
    closing: display.slice(written.at(-1)?.end),
  }
}
