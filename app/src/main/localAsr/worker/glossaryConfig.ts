/**
 * Turns glossary terms into the recogniser's hotwords. The model ships no BPE vocabulary, so one is derived from its token
 * list: with the same score for every token, a term is split by longest match.
 */
export function buildGlossaryConfig(tokensText: string, terms: readonly string[]) {
  const tokens = tokensText
    .split(/\r?\n/)
    .filter((line) => line.trim())
    .map((line) => {
      const token = /^(\S+)\s+\d+\s*$/.exec(line)?.[1]
      if (!token) throw new Error('Invalid local model token vocabulary.')
      return token
    })
  if (tokens.length < 2 || !tokens.includes('▁')) throw new Error('Unsupported local model token vocabulary.')

  const hotwords = `${terms.join('\n')}\n`
  return {
    bpeVocab: tokens.map((token) => `${token}\t-1.0\n`).join(''),
    decoder: {
      decodingMethod: 'modified_beam_search',
      maxActivePaths: 4,
      hotwordsScore: 2,
      // Without it, beam search prefers to hear nothing in short or uncertain speech.
      blankPenalty: 0.5,
      hotwordsBuf: hotwords,
      hotwordsBufSize: Buffer.byteLength(hotwords),
    },
  }
}
