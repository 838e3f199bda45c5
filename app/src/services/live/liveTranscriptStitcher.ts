/** Rejoins sentences that a live recogniser split where the speaker paused. */
import { normalizeText } from '../../shared/text/phrases'
import { DOT_OF_WORD } from '../../shared/text/sentenceEnds'

export interface LiveStitchResult {
  text: string
  /** Whether the text changed in more than whitespace. */
  changed: boolean
  reasons: ('ellipsis' | 'lowercase_continuation')[]
}

const ELLIPSES = /(?:\s*(?:\.{3}|…))+\s*/gu

/** A sentence mark before a lower-case word, except a word with an inner capital such as "iPhone". */
const LOWER_CASE_CONTINUATION = new RegExp(
  String.raw`([\p{L}\p{N}][^.!?。！？]{0,48})(?=[.!?]\s+\p{Ll})(?:[!?]|(?!${DOT_OF_WORD})\.)\s+` +
    String.raw`(\p{Ll}(?![\p{L}\p{M}'’-]*\p{Lu})[\p{L}\p{M}'’-]*)`,
  'gu',
)

/** The space before ".NET" is kept, because that dot starts a word. */
const SPACE_BEFORE_MARK = /\s+(?=[,;:!?)\]}]|\.(?![\p{L}\p{N}]))/gu

export function stitchLiveTranscriptFragments(heard: string): LiveStitchResult {
  const text = normalizeText(heard)
  const flowing = text.replace(ELLIPSES, ' ')
  const joined = flowing.replace(LOWER_CASE_CONTINUATION, '$1 $2')
  const stitched = normalizeText(
    joined
      .replace(SPACE_BEFORE_MARK, '')
      .replace(/(?<=[([{])\s+/g, '')
      .replace(/\bT-shirt\b/g, 'T-Shirt'),
  )

  const reasons: LiveStitchResult['reasons'] = []
  if (flowing !== text) reasons.push('ellipsis')
  if (joined !== flowing) reasons.push('lowercase_continuation')
  return { text: stitched, changed: stitched !== text, reasons }
}
