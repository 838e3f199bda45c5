/** Truncates to at most `limit` UTF-16 code units without splitting a surrogate pair. */
export function cutText(text: string, limit: number): string {
  if (text.length <= limit) return text
  const splitsPair = (text.codePointAt(limit - 1) ?? 0) > 0xffff
  return text.slice(0, splitsPair ? limit - 1 : limit)
}

const EXCERPT_LENGTH = 120

/** The start of a long text, where only its name or a preview is needed. */
export const excerpt = (text: string): string =>
  text.length <= EXCERPT_LENGTH ? text : `${cutText(text, EXCERPT_LENGTH).trim()}…`
