import { countWords } from '../../shared/text/phrases'
import { logByokUsage } from '../analytics'
import type { ByokProvider } from '../settings/advancedSettings'
import { getStorageNamespace } from '../settings/storageNamespace'
import { recordApproximateTranscriptionUsage } from '../usage/usageStats'
import { extractTokenUsage, type OwnKeyTranscript } from './transcriptionApi'

interface TranscriptionUsage extends OwnKeyTranscript {
  apiKey: string
  /** The provider of the own key that was used. Absent for the managed cloud, which keeps its own records. */
  provider?: ByokProvider
  durationSeconds: number
  /** The account that the recording belongs to. */
  namespace: string
  latencyMs?: number
  /** False for file parts. */
  includeInDictationTotals?: boolean
}

/**
 * Updates the statistics on this device. Own-key usage is also sent to the backend, without waiting. Nothing is counted once another
 * account has signed in, because both would add it to that account's figures.
 */
export function recordTranscriptionUsage(transcript: TranscriptionUsage): void {
  if (transcript.namespace !== getStorageNamespace()) return
  const { apiKey, provider, text, usage, modelUsed, durationSeconds, latencyMs, includeInDictationTotals } = transcript
  const { promptTokens, completionTokens, costUsd } = extractTokenUsage(usage)
  const figures = { model: modelUsed, durationSeconds, wordCount: countWords(text), costUsd }
  recordApproximateTranscriptionUsage({ ...figures, apiKey, promptTokens, completionTokens, includeInDictationTotals })
  if (!provider) return
  void logByokUsage({
    ...figures,
    provider,
    tokenCount: promptTokens + completionTokens,
    latencyMs,
    usageKind: 'transcription',
    status: 'success',
  })
}
