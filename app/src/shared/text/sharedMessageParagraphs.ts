import { DOT_OF_WORD, dotContinuesSentence } from './sentenceEnds'

/** Lines shorter than this are not split. */
const MIN_TEXT_FOR_PARAGRAPHS = 300
const PARAGRAPH_MIN_CHARS = 160
const PARAGRAPH_TARGET_CHARS = 280
const PARAGRAPH_MAX_CHARS = 520
/** A shorter paragraph is merged with a neighbour from the same line. */
const PARAGRAPH_ORPHAN_CHARS = 80

const ENUMERATION_MARKERS =
  'во-первых|во-вторых|в-третьих|в-четвёртых|в-четвертых|в-пятых|первое|второе|третье|четвёртое|четвертое|пятое|и последнее|наконец|подытоживая|first|firstly|second|secondly|third|thirdly|fourth|fourthly|finally|lastly|to sum up|in conclusion'
const TRANSITION_MARKERS =
  'значит|итак|так вот|кроме того|поэтому|таким образом|далее|в итоге|в общем|с другой стороны|next|moreover|furthermore|therefore|besides|meanwhile|on the other hand'
const FILLER_PREFIXES = '(?:значит|итак|так вот|ну|и|so|now|well|okay|and)[,\\s]+'

const markerRegex = (markers: string, prefixes = '') =>
  new RegExp(String.raw`^[\s"'«(\[–—-]*(?:${prefixes})?(?:${markers})(?!\p{L})`, 'iu')

const ENUMERATION_RE = markerRegex(ENUMERATION_MARKERS, FILLER_PREFIXES)
const TRANSITION_RE = markerRegex(TRANSITION_MARKERS)

const LIST_ITEM_RE = /^\s*(?:[-*•·–—]|\d{1,2}[.)])\s*\S/
const ENDS_SENTENCE_RE = /[.!?…؟:;]["'’”»)\]]*$/
/** No paragraph ends with an abbreviation or before a lower-case letter, even where a sentence might. */
const SENTENCE_BOUNDARY_RE = new RegExp(
  String.raw`(?<![.!?…؟])(?!${DOT_OF_WORD})[.!?…؟]+["'’”»)\]]*\s+(?![\s\p{Ll}])`,
  'gu',
)

const isListItem = (line: string) => LIST_ITEM_RE.test(line)

/** Joins soft-wrapped lines: the next line starts in lower case and the previous one did not end a sentence. */
function mergeSoftWraps(lines: string[]): string[] {
  const merged: string[][] = []
  for (const line of lines) {
    const last = merged.at(-1)
    // A lone bullet becomes a list item once a line is joined to it, so check the first two parts together.
    const wrapped =
      last &&
      /^\p{Ll}/u.test(line) &&
      !isListItem(line) &&
      !isListItem(last.slice(0, 2).join(' ')) &&
      !ENDS_SENTENCE_RE.test(last.at(-1) ?? '')
    if (wrapped) last.push(line)
    else merged.push([line])
  }
  return merged.map((parts) => parts.join(' '))
}

function splitSentences(line: string): string[] {
  const sentences: string[] = []
  let start = 0
  for (const { 0: boundary, index } of line.matchAll(SENTENCE_BOUNDARY_RE)) {
    if (dotContinuesSentence(line, index)) continue
    const end = index + boundary.length
    sentences.push(line.slice(start, end))
    start = end
  }
  return [...sentences, line.slice(start)].map((sentence) => sentence.trim()).filter(Boolean)
}

function groupSentences(sentences: string[]): string[] {
  const paragraphs: string[][] = []
  let length = 0
  for (const sentence of sentences) {
    const longer = length + sentence.length
    const closes =
      longer > PARAGRAPH_MAX_CHARS ||
      ENUMERATION_RE.test(sentence) ||
      (length >= PARAGRAPH_MIN_CHARS && (longer > PARAGRAPH_TARGET_CHARS || TRANSITION_RE.test(sentence)))
    const current = paragraphs.at(-1)
    if (!current || closes) {
      paragraphs.push([sentence])
      length = sentence.length + 1
    } else {
      current.push(sentence)
      length = longer + 1
    }
  }
  return absorbOrphans(paragraphs.map((paragraph) => paragraph.join(' ')))
}

function absorbOrphans(paragraphs: string[]): string[] {
  const kept: string[][] = []
  for (const paragraph of paragraphs) {
    const last = kept.at(-1)
    const orphan = paragraph.length < PARAGRAPH_ORPHAN_CHARS && !ENUMERATION_RE.test(paragraph)
    if (last && orphan) last.push(paragraph)
    else kept.push([paragraph])
  }
  const joined = kept.map((parts) => parts.join(' '))
  const [first = '', second] = joined
  if (second && first.length < PARAGRAPH_ORPHAN_CHARS) joined.splice(0, 2, `${first} ${second}`)
  return joined
}

function splitLongLine(line: string): string[] {
  if (line.length < MIN_TEXT_FOR_PARAGRAPHS) return [line]
  const sentences = splitSentences(line)
  return sentences.length < 2 ? [line] : groupSentences(sentences)
}

function layOutBlock(block: string): string[] {
  const lines = block.split('\n').map((line) => line.trim())
  const paragraphs: string[] = []
  let inList = false
  for (const line of mergeSoftWraps(lines.filter(Boolean))) {
    const item = isListItem(line)
    if (item && inList) paragraphs.push(`${paragraphs.pop()}\n${line}`)
    else paragraphs.push(...(item ? [line] : splitLongLine(line)))
    inList = item
  }
  return paragraphs
}

/** Splits a long transcript into paragraphs. Lists and real line breaks are kept; only whitespace changes. */
export function formatSharedMessageParagraphs(text: string): string {
  if (!text) return text
  const normalised = text.replace(/\r\n?/g, '\n').trim()
  if (normalised.length < MIN_TEXT_FOR_PARAGRAPHS && !normalised.includes('\n')) return normalised
  return normalised
    .split(/\n\s*\n/)
    .flatMap(layOutBlock)
    .join('\n\n')
}
