/** The configuration sent to Soniox when a socket opens. */
import { distinctTerms } from '../liveSessionUtils'

export const SONIOX_MODEL = 'stt-rt-v6'
/** The maximum total length of the terms. */
const SONIOX_CONTEXT_CHARACTER_BUDGET = 9500

/** Browsers reject subprotocol names with other characters. */
export const canBeSubprotocol = (key: string): boolean => /^[\w.-]+$/.test(key)

export const createSonioxConfiguration = (languageHints: string[], glossaryTerms: string[]) => ({
  model: SONIOX_MODEL,
  audio_format: 'pcm_s16le',
  sample_rate: 16_000,
  num_channels: 1,
  language_hints: languageHints,
  enable_language_identification: true,
  enable_endpoint_detection: true,
  max_endpoint_delay_ms: 1000,
  endpoint_latency_adjustment_level: 1,
  ...(glossaryTerms.length > 0 && { context: { terms: glossaryTerms } }),
})

/** Skips a term that does not fit; a shorter one after it may still fit. */
export function normalizeSonioxGlossaryTerms(terms?: unknown): string[] {
  const accepted: string[] = []
  let length = JSON.stringify({ terms: [] }).length
  for (const term of distinctTerms(terms, 80)) {
    const added = JSON.stringify(term).length + (accepted.length > 0 ? 1 : 0)
    if (length + added > SONIOX_CONTEXT_CHARACTER_BUDGET) continue
    accepted.push(term)
    length += added
  }
  return accepted
}
