import { dotContinuesSentence } from './sentenceEnds'

/** Lines shorter than this are left unchanged unless they contain a numbered list. */
const MIN_LENGTH = 160
const PARAGRAPH_TARGET_CHARS = 220
const SHORT_REMAINDER = 60
/** List items with a greater average length are separated by a blank line. */
const LONG_ITEM_AVERAGE = 100

/** Whitespace must follow the dot, so decimals, times and version numbers do not match. */
const LIST_MARKER = /(?<=^|\s)(\d{1,2})[.)]\s+(?=[^\s\d])/g

const SECTION_LABEL_LINE = /^(?:greeting(?: line)?|body|closing(?: line)?)\s*:\s*$/im
const SALUTATION = /^((?:Hello|Hi|Dear)\b[^,\n]{1,80},)[ \t]+(?=\S)/iu
const SPACES_BEFORE_CLOSING =
  /(?<=[.!?])[ \t]+(?=(?:Please let me know|If you have any (?:questions|ideas|comments)|Have a (?:nice|great|good) (?:day|weekend)|(?:Best|Best regards|Kind regards|Sincerely)[,.!])(?:\s|$))/giu
const SIGN_OFF = /(?<=^|\n)((?:Best|Best regards|Kind regards|Regards|Thanks|Thank you|Sincerely),)[ \t]+(?=\p{Lu})/gu

/** A list begins a line or follows a sentence or a colon. Elsewhere "1." is an ordinal or ends a sentence: "in week 1." */
function canBeginList(before: string): boolean {
  const words = before.trimEnd()
  return words === '' || /[.!?…:][*_"'’”»)\]]*$/.test(words.slice(-4))
}

/** Returns the offsets of the items of an inline numbered list, or an empty array if the line has none. */
function findNumberedList(line: string): number[] {
  const starts: number[] = []
  for (const marker of line.matchAll(LIST_MARKER)) {
    const isNext = Number(marker[1]) === starts.length + 1
    if (isNext && (starts.length > 0 || canBeginList(line.slice(0, marker.index)))) starts.push(marker.index)
  }
  return starts.length >= 2 ? starts : []
}

function splitSentences(text: string): string[] {
  if (!Intl.Segmenter) return [text]
  const segments = new Intl.Segmenter(undefined, { granularity: 'sentence' }).segment(text)
  const sentences: string[] = []
  let start = 0
  for (const { segment, index } of segments) {
    if (dotContinuesSentence(text, index + segment.trimEnd().length - 1)) continue
    const end = index + segment.length
    sentences.push(text.slice(start, end))
    start = end
  }
  return sentences
}

function paragraphize(text: string): string {
  if (text.length < 1.5 * PARAGRAPH_TARGET_CHARS) return text.trim()
  const paragraphs: string[] = []
  let current = ''
  for (const sentence of splitSentences(text)) {
    current += sentence
    if (current.trim().length < PARAGRAPH_TARGET_CHARS) continue
    paragraphs.push(current.trim())
    current = ''
  }
  const remainder = current.trim()
  const last = paragraphs.at(-1)
  if (last && remainder && remainder.length < SHORT_REMAINDER) paragraphs.splice(-1, 1, `${last} ${remainder}`)
  else if (remainder) paragraphs.push(remainder)
  return paragraphs.join('\n\n')
}

function formatLine(line: string): string {
  const starts = findNumberedList(line)
  if (starts.length === 0) return line.length < MIN_LENGTH ? line : paragraphize(line)
  const items = starts.map((start, index) => line.slice(start, starts[index + 1]).trim())
  const average = items.reduce((sum, item) => sum + item.length, 0) / items.length
  const list = items.join(average > LONG_ITEM_AVERAGE ? '\n\n' : '\n')
  const intro = line.slice(0, starts[0]).trim()
  return intro ? `${paragraphize(intro)}\n\n${list}` : list
}

/**
 * Formats a language model's answer, changing only whitespace: inline list items get their own lines and long lines are
 * split into paragraphs. Existing line breaks are kept. A text with a code block is returned unchanged.
 */
export function formatAnswerText(text: string | null | undefined): string {
  const answer = text ?? ''
  if (answer.includes('```')) return answer
  // The capture group puts the line breaks at the odd indexes.
  const parts = answer.split(/(\r?\n+)/)
  return parts.map((part, index) => (index % 2 ? part : formatLine(part))).join('')
}

/** Puts an e-mail's salutation, closing and sender name on their own lines, then formats it like an answer. */
export function formatEmailText(text: string | null | undefined): string {
  const email = text ?? ''
  if (email.includes('```') || SECTION_LABEL_LINE.test(email)) return email
  return formatAnswerText(
    email.replace(SALUTATION, '$1\n\n').replace(SPACES_BEFORE_CLOSING, '\n\n').replace(SIGN_OFF, '$1\n'),
  )
}
