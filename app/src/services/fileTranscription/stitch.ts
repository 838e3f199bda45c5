/** Joins the texts of a file's parts. */

const CONTEXT_CHARS = 400

const endsSentence = (text: string): boolean => /[.!?…؟。]["'’”»)\]\s]*$/.test(text)

/** A part that was cut mid-sentence is continued in the same paragraph. Unfinished and empty parts are skipped. */
export function joinTranscriptParts(parts: readonly (string | null)[]): string {
  let joined = ''
  for (const part of parts) {
    const text = part?.trim()
    if (!text) continue
    if (joined) joined += endsSentence(joined) ? '\n\n' : ' '
    joined += text
  }
  return joined
}

/** The end of the text, starting at a word. */
export function getContextTail(text: string, maxChars = CONTEXT_CHARS): string {
  const whole = text.trim()
  if (whole.length <= maxChars) return whole
  const tail = whole.slice(-maxChars)
  if (/\s/.test(whole.charAt(whole.length - maxChars - 1))) return tail.trimStart()
  const firstSpace = tail.search(/\s/)
  // Chinese and Japanese have no spaces to cut at, so only half a surrogate pair is dropped.
  return firstSpace < 0 ? tail.replace(/^[\udc00-\udfff]/, '') : tail.slice(firstSpace).trimStart()
}
