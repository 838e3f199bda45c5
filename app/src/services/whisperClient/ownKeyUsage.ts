/*
 * Turns a finished transcript into one usage record, with words counted from the text and tokens
 * and cost read from the vendor's figures. Figures that the vendor leaves out count as 0.
 */
import { countWords } from '../../shared/text/phrases'
import { logByokUsage } from '../analytics'
import type { ByokProvider } from '../settings/advancedSettings'
import { extractTokenUsage, type OwnKeyTranscript } from './transcriptionApi'

interface TranscriptionUsage extends OwnKeyTranscript {
  provider: ByokProvider
  durationSeconds: number
  latencyMs?: number
}

/** Nobody waits for the record. */
export function recordTranscriptionUsage(transcript: TranscriptionUsage): void {
  const { provider, text, usage, modelUsed, durationSeconds, latencyMs } = transcript
  const { promptTokens, completionTokens, costUsd } = extractTokenUsage(usage)
  void logByokUsage({
    provider,
    model: modelUsed,
    durationSeconds,
    wordCount: countWords(text),
    tokenCount: promptTokens + completionTokens,
    costUsd,
    latencyMs,
    usageKind: 'transcription',
    status: 'success',
  })
}
