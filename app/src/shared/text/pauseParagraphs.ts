import { dotContinuesSentence } from './sentenceEnds'

/** The on-device recogniser's result: the text, its subword pieces and each piece's time in seconds. */
export interface TimedPieces {
  text?: string
  tokens?: string[]
  timestamps?: number[]
}

export const PAUSE_PARAGRAPH_DEFAULTS = {
  minPauseSeconds: 0.8,
  minWordsPerParagraph: 8,
  maxSentencesPerParagraph: 3,
  maxWordsPerParagraph: 50,
}

const WORD_CHARACTER = /[\p{L}\p{N}]/u

const countWords = (text: string) => text.match(/[\p{L}\p{N}]+/gu)?.length ?? 0

/** The longest abbreviation with the words that decide about it. */
const CHARACTERS_BACK = 40
/** Enough pieces to recognise a month after an ordinal. */
const PIECES_AHEAD = 8

function endsSentence(paragraph: string, tail: string, next: string[]): boolean {
  const [mark] = /[.!?…](?=["')\]»”]*\s*$)/.exec(tail) ?? []
  if (mark !== '.') return mark !== undefined
  const before = paragraph.slice(-CHARACTERS_BACK)
  return !dotContinuesSentence(before + next.join(''), before.lastIndexOf('.'))
}

/**
 * Joins the recognised pieces, starting a new paragraph after a sentence if the speaker paused or the paragraph is
 * long. The recogniser emits a sentence's final punctuation late, often after the pause, so the pause is checked at the
 * next word.
 */
export function buildPauseParagraphs(
  result: TimedPieces | null | undefined,
  options: Partial<typeof PAUSE_PARAGRAPH_DEFAULTS> = {},
): string {
  const settings = { ...PAUSE_PARAGRAPH_DEFAULTS, ...options }
  const pieces = Array.isArray(result?.tokens) ? result.tokens : []
  const times = Array.isArray(result?.timestamps) ? result.timestamps : []
  if (pieces.length === 0 || pieces.length !== times.length) return (result?.text ?? '').trim()

  const paragraphs: string[] = []
  let paragraph = ''
  /** The punctuation and whitespace after the last word. Tracked separately to avoid rescanning a long paragraph. */
  let tail = ''
  let sentences = 0
  let paused = false

  pieces.forEach((piece, index) => {
    if (index > 0 && (times[index] ?? NaN) - (times[index - 1] ?? NaN) >= settings.minPauseSeconds) paused = true
    const startsWord = /^\s*[\p{L}\p{N}]/u.test(piece) && (/^\s/.test(piece) || /\s$/.test(tail))
    if (startsWord && endsSentence(paragraph, tail, pieces.slice(index, index + PIECES_AHEAD))) {
      sentences++
      const words = countWords(paragraph)
      if (
        (paused && words >= settings.minWordsPerParagraph) ||
        sentences >= settings.maxSentencesPerParagraph ||
        words >= settings.maxWordsPerParagraph
      ) {
        paragraphs.push(paragraph)
        paragraph = ''
        sentences = 0
      }
    }
    if (startsWord) paused = false
    paragraph += piece
    tail = WORD_CHARACTER.test(piece) ? piece.replace(/^.*[\p{L}\p{N}]/su, '') : tail + piece
  })

  return [...paragraphs, paragraph]
    .map((text) => text.trim().replace(/[ \t]{2,}/g, ' '))
    .filter(Boolean)
    .join('\n\n')
}
