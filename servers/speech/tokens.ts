export interface Token {
  text: string
  is_final: boolean
  start_ms?: number
  end_ms?: number
  language?: string
}

export const endpoint: Token = { text: '<end>', is_final: true }

/** Splits text into words and punctuation, each with its spacing and its share of the duration. */
export function tokensOf(text: string, is_final: boolean, span: { start: number; end: number }): Token[] {
  const pieces = text.match(/\s*[\p{L}\p{N}'’-]+|\s*[^\s\p{L}\p{N}]/gu) ?? []
  const millisecondsPerCharacter = ((span.end - span.start) * 1000) / text.length
  let spoken = 0
  return pieces.map((piece) => {
    const start_ms = Math.round(span.start * 1000 + spoken * millisecondsPerCharacter)
    spoken += piece.length
    const end_ms = Math.round(span.start * 1000 + spoken * millisecondsPerCharacter)
    return { text: piece, is_final, start_ms, end_ms, language: 'en' }
  })
}
