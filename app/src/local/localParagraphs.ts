import { dotContinuesSentence } from '../shared/text/sentenceEnds'

const SENTENCE_END = /[.!?…]["'»”)\]]*\s+/g

/** Outside this ratio of output to input length, positions in the two texts no longer correspond. */
const SHORTEST_OUTPUT = 0.6
const LONGEST_OUTPUT = 1.6

const trimAll = (pieces: string[]) => pieces.map((piece) => piece.trim()).filter(Boolean)

/**
 * Small models tend to answer in one block. This breaks the output at the sentence ends closest to where the input's
 * paragraphs ended. An output with line breaks of its own keeps its layout.
 */
export function restoreParagraphs(input: string, output: string): string {
  const lengths = trimAll(input.split(/\n\s*\n/)).map(({ length }) => length)
  const total = lengths.reduce((sum, length) => sum + length, 0)
  if (lengths.length < 2 || output.includes('\n')) return output
  if (output.length < SHORTEST_OUTPUT * total || output.length > LONGEST_OUTPUT * total) return output

  const sentenceStarts = [...output.matchAll(SENTENCE_END)]
    .filter(({ index }) => !dotContinuesSentence(output, index))
    .map((end) => end.index + end[0].length)
  const paragraphs: string[] = []
  let start = 0
  let covered = 0
  for (const length of lengths.slice(0, -1)) {
    covered += length
    const target = (covered / total) * output.length
    const candidates = sentenceStarts.filter((position) => position > start && position < output.length)
    if (candidates.length === 0) break
    const cut = candidates.reduce((best, next) => (Math.abs(next - target) < Math.abs(best - target) ? next : best))
    paragraphs.push(output.slice(start, cut))
    start = cut
  }
  return start === 0 ? output : trimAll([...paragraphs, output.slice(start)]).join('\n\n')
}
