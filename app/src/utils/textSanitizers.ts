/** Tried in this order. */
const WRAPPING_PAIRS = [
  ['```', '```'],
  ['"""', '"""'],
  ["'''", "'''"],
  ['«', '»'],
  ['“', '”'],
  ['„', '“'],
  ['‹', '›'],
  ['`', '`'],
  ['"', '"'],
  ["'", "'"],
] as const

const isWordCharacter = (character: string | undefined) => /[\p{L}\p{N}]/u.test(character ?? '')
const isGap = (character: string | undefined) => !character || /\s/.test(character)

/** Returns 1 for an opening quote, -1 for a closing quote, and 0 for anything else, such as an apostrophe. */
function depthChange(text: string, index: number, open: string, close: string): number {
  const character = text[index]
  if (open !== close) return character === open ? 1 : character === close ? -1 : 0
  if (character !== open) return 0
  const [before, after] = [text[index - 1], text[index + 1]]
  if (isWordCharacter(before) && isWordCharacter(after)) return 0
  if (isGap(before) && isGap(after)) return 0
  return isWordCharacter(after) || isGap(before) ? 1 : -1
}

/** Whether the outer marks form one pair around the whole content. Those in `"Yes" and "no"` do not. */
function belongTogether(content: string, open: string, close: string): boolean {
  if (open.length === 3) return !content.includes(open)
  let depth = 1
  for (let index = 0; index < content.length; index++) {
    depth += depthChange(content, index, open, close)
    if (depth === 0) return false
  }
  return depth === 1
}

/** Removes the quotation marks or code fences that a language model wrapped around its whole answer. */
export function stripWrappingQuotes<Value>(value: Value): Value | string {
  if (typeof value !== 'string') return value
  let text = value.trim()
  while (text.length >= 2) {
    const pair = WRAPPING_PAIRS.find(([open, close]) => text.startsWith(open) && text.endsWith(close))
    if (!pair) break
    const [open, close] = pair
    const content = text.slice(open.length, -close.length)
    if (!belongTogether(content, open, close)) break
    text = content.trim()
  }
  return text
}
