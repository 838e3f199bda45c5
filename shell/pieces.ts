/** Chromium takes twice as long for pieces of a million characters. */
const LENGTH = 100_000
const MORE_FOLLOWS = '+'
const COMPLETE = '.'

/** Long messages are sent in pieces, so that page, browser and main process work in parallel. This halves the time. */
export function* piecesOf(text: string): Generator<string> {
  let start = 0
  for (; text.length - start > LENGTH; start += LENGTH) yield MORE_FOLLOWS + text.slice(start, start + LENGTH)
  yield COMPLETE + text.slice(start)
}

/** Returns the whole message once its last piece arrives. */
export function createAssembly(): (piece: string) => string | undefined {
  let pieces: string[] = []
  return (piece) => {
    pieces.push(piece.slice(1))
    if (piece[0] !== COMPLETE) return undefined
    const text = pieces.join('')
    pieces = []
    return text
  }
}
