/**
 * A finished dictation starts with a capital and ends with a period, which is wrong when the caret is in the middle of
 * a sentence. This module adjusts the text to the characters around the caret, and leaves it unchanged when in doubt.
 */
export interface CaretAdjustment {
  text: string
  changed: boolean
  /**
   * The character classes around the caret and the decision, for the log. The characters themselves are never logged.
   */
  prevClass: string
  nextClass: string
  decision: string
}

interface CaretContext {
  /** The last two UTF-16 units before the caret, fewer near the start of the field. Absent when unknown. */
  before?: string
  /** The next unit after the caret or the selection; an empty string at the end of the field. */
  after?: string
}

/** Tried in this order. */
const CHARACTER_CLASSES = Object.entries({
  newline: /^[\n\r\v\u2028\u2029]$/,
  space: /^[ \t\u00a0\u2007\u202f]$/,
  'sentence-end': /^[.?!…。？！]$/,
  'soft-punct': /^[,;:、，；：]$/,
  dash: /^[-\u2010\u2011\u2013\u2014]$/,
  'open-bracket': /^[([{«„‚‹¿¡「『（]$/,
  'close-bracket': /^[)\]}»›」』）]$/,
  quote: /^["'“”‘’]$/,
  letter: /^\p{L}$/u,
  digit: /^\p{N}$/u,
})

/** Control characters and placeholders for embedded objects. A context that contains one is unreliable. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what it looks for.
const JUNK = /[\0-\x08\x0c\x0e-\x1f\x7f\ufffc\ufffd]/
/** A longer context means that the helper read the wrong range. */
const MAX_CONTEXT_LENGTH = 8

type Position =
  /** Inside a sentence. */
  | 'mid'
  /** Right after an opening bracket. */
  | 'mid-open'
  /** Right after a closing bracket or quotation mark: at most a space is added. */
  | 'join'
  /** At the start of a sentence, or unknown. */
  | 'keep'

export function adjustTextForCaretContext(text: string, context: unknown): CaretAdjustment {
  const { before, after } = sanitizeCaretContext(context)
  const nextClass = classifyChar(after)
  const result = (adjusted: string, prevClass: string, decision: string): CaretAdjustment => ({
    text: adjusted,
    changed: adjusted !== text,
    prevClass,
    nextClass,
    decision,
  })
  let body = text.trim()
  if (!body) return result(text, classifyChar(before?.slice(-1)), 'empty-text')
  const { position, prevClass, needsBlank } = resolvePosition(before)
  if (position === 'keep') return result(text, prevClass, 'keep')

  const steps: string[] = []
  let leading = text.slice(0, text.indexOf(body))
  let trailing = text.slice(leading.length + body.length)
  if (needsBlank && !leading && /^[\p{L}\p{N}("'“‘«„]/u.test(body)) {
    leading = ' '
    steps.push('space')
  }
  const isMultiline = /[\n\r]/.test(body)
  if (position === 'join' || isMultiline) {
    return result(leading + body + trailing, prevClass, steps[0] ?? (isMultiline ? 'keep-multiline' : 'keep'))
  }

  const capital = findReasonToKeepCapital(body)
  if (!capital) body = body.replace(/^./u, (first) => first.toLowerCase())
  steps.push(capital ? `case-kept:${capital}` : 'lowercase')
  const textFollows = nextClass !== 'start' && nextClass !== 'newline'
  if ((position === 'mid-open' || textFollows) && /[^.]\.$/.test(body) && !/[.?!…]\s/.test(body)) {
    body = body.slice(0, -1)
    steps.push('drop-period')
  }
  if (trailing && ['close-bracket', 'space', 'sentence-end', 'soft-punct'].includes(nextClass)) {
    trailing = ''
    steps.push('trim-trailing-space')
  }
  return result(leading + body + trailing, prevClass, steps.join('+'))
}

function sanitizeCaretContext(raw: unknown): CaretContext {
  const { before, after } = (raw ?? {}) as Record<string, unknown>
  if (!isUsable(before)) return {}
  return { before: before.slice(-2), after: isUsable(after) ? after.slice(0, 1) : undefined }
}

const isUsable = (characters: unknown): characters is string =>
  typeof characters === 'string' && characters.length <= MAX_CONTEXT_LENGTH && !JUNK.test(characters)

/** An empty string represents the start or end of the field. */
export function classifyChar(character: string | undefined): string {
  if (character === undefined) return 'unknown'
  if (character === '') return 'start'
  return CHARACTER_CLASSES.find(([, members]) => members.test(character))?.[0] ?? 'other'
}

function resolvePosition(before: string | undefined): { position: Position; prevClass: string; needsBlank: boolean } {
  const at = (position: Position, prevClass: string, needsBlank = false) => ({ position, prevClass, needsBlank })
  const prevClass = classifyChar(before?.slice(-1))
  const earlierClass = classifyChar(before?.slice(0, -1))
  switch (prevClass) {
    case 'letter':
    case 'digit':
    case 'soft-punct':
      return at('mid', prevClass, true)
    case 'dash':
      return at('mid', prevClass)
    case 'open-bracket':
      return at('mid-open', prevClass)
    case 'close-bracket':
      return at('join', prevClass, true)
    case 'quote': {
      const isOpening = ['start', 'space', 'newline', 'open-bracket'].includes(earlierClass)
      return isOpening ? at('keep', 'quote-open') : at('join', 'quote-close', true)
    }
    case 'space': {
      const isInSentence = ['letter', 'digit', 'soft-punct', 'dash'].includes(earlierClass)
      return at(isInSentence ? 'mid' : 'keep', `space-after-${earlierClass}`)
    }
    default:
      return at('keep', prevClass)
  }
}

/** Returns undefined when the first letter is a capital only because it starts the sentence. */
function findReasonToKeepCapital(body: string): string | undefined {
  const [first = '', second] = body
  if (second === undefined) return 'too-short'
  if (isLowerCase(first)) return 'already-lower'
  if (!isUpperCase(first)) return 'not-a-letter'
  if (!isLowerCase(second)) return 'acronym-or-single'
  if (hasMidSentenceCapital(body)) return 'other-capitals'
}

/** If the text contains a name or a capitalised noun (as in German), the first word may be one too. */
function hasMidSentenceCapital(body: string): boolean {
  const words = body.split(/\s+/)
  return words.some((word, i) => {
    const [first = ''] = word.replace(/^["'“‘«„([{]+/, '')
    if (i === 0 || !isUpperCase(first)) return false
    const isPronounI = /^["'“‘«„([{]*I(['’](m|ve|ll|d))?[^\p{L}'’]*$/u.test(word)
    const startsSentence = /[.?!…:]["'”’»)\]]*$/.test(words[i - 1] ?? '')
    return !isPronounI && !startsSentence
  })
}

const isLetter = (character: string) => /^\p{L}$/u.test(character)

const isUpperCase = (character: string) =>
  isLetter(character) && character !== character.toLowerCase() && character === character.toUpperCase()

const isLowerCase = (character: string) =>
  isLetter(character) && character !== character.toUpperCase() && character === character.toLowerCase()
