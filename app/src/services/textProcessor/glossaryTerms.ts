/** Texts and terms as the Smart Glossary compares them. */

const WORD = /[\p{L}\p{M}\p{N}]+(?:'[\p{L}\p{M}\p{N}]+)*/gu

export interface HeardWord {
  start: number
  end: number
  /** What stands between it and the word before it. */
  gap: string
  /** In lower case, without apostrophes. */
  folded: string
  /** Where it begins when all folded words are written together. */
  offset: number
  /** Whether it already belongs to a term. */
  isTaken: boolean
}

export function readWords(text: string): HeardWord[] {
  let [position, offset] = [0, 0]
  return Array.from(text.matchAll(WORD), ({ 0: written, index: start }) => {
    const end = start + written.length
    const word = { start, end, gap: text.slice(position, start), folded: collapseTerm(written), offset, isTaken: false }
    position = end
    offset += word.folded.length
    return word
  })
}

/** Lower case, with single spaces in place of all marks. Accents stay. */
const normalizeTerm = (text: string) =>
  text
    .normalize('NFC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim()

/** The letters and figures alone: "Git-Hub" and "github" have the same. */
const collapseTerm = (text: string) => normalizeTerm(text).replaceAll(' ', '')

export interface GlossaryTerm {
  /** As the user wrote it, and as it is inserted. */
  display: string
  words: string[]
  collapsed: string
  /** What stands between its words. */
  gaps: Set<string>
  /** Its own marks in front of the first word and behind the last: ".NET", "C++". */
  opening: string
  closing: string
}

/** Nothing for an item without a letter or a figure. */
export function readTerm(item: unknown): GlossaryTerm | undefined {
  const display = typeof item === 'string' ? item.trim() : ''
  const written = readWords(display)
  const [first, ...others] = written
  if (!first) return undefined
  return {
    display,
    words: normalizeTerm(display).split(' '),
    collapsed: collapseTerm(display),
    gaps: new Set(others.map((word) => word.gap)),
    opening: first.gap,
    closing: display.slice(written.at(-1)?.end),
  }
}
