/*
 * Decides whether a live transcript is replaced by a second transcription of the same clip. The
 * policy weighs the sanitized text against the original, and its decision is logged whether or not
 * it asks for a new run. A returned string is the replacement; undefined means that the live text
 * stays, be it after a refusal, without a clip, or when the second attempt is blank or fails.
 */
import { shouldFallbackAssemblyAiLiveToBatch } from '../../../services/live/assemblyAiLiveFallbackPolicy'
import type { ArtifactSanitizerResult } from '../../../services/live/whisperArtifactSanitizer'
import type { FinalizeContext, LiveTranscript } from './liveTranscript'

/** If AssemblyAI's transcript is damaged beyond repair, transcribes the clip again, verbatim, by batch. */
export async function recheckRecording(
  originalText: string,
  artifacts: ArtifactSanitizerResult,
  { provider, result }: LiveTranscript,
  { run, settings, timing }: FinalizeContext,
): Promise<string | undefined> {
  const { audioBlob } = run.recording
  const { languageCode, languageConfidence, liveMetadata, metrics } = result
  const decision = shouldFallbackAssemblyAiLiveToBatch({
    text: artifacts.text,
    originalText,
    liveMetadata,
    languageCode,
    languageConfidence,
    artifactSanitizerResult: artifacts,
    audioBlob,
    styleMode: settings.styleMode,
  })
  console.log('[LIVE renderer] batch fallback decision', { provider, ...decision })
  const { words, reason } = decision
  window.desktopAPI.logLiveTiming('BATCH_FALLBACK_DECISION', {
    runId: metrics.sessionId,
    provider,
    run: decision.run,
    reason,
    hasText: artifacts.text !== '',
    textLength: artifacts.text.length,
    words,
  })
  if (!decision.run || !audioBlob) return undefined

  // The transform fields are written only once a second run really starts, and the finish time is
  // set even if it fails.
  timing.transformKind = 'batch_fallback'
  timing.transformModel = 'cloud-transcribe'
  timing.transformStartedAt = performance.now()
  try {
    // Style and language are fixed for this request; only agent mode follows the user's settings.
    const text = await run.transcribeAudio(audioBlob, {
      agentMode: settings.agentMode,
      styleMode: 'raw',
      languageOverride: 'auto',
      usageContext: 'live_batch_fallback',
    })
    return text.trim() ? text : undefined
  } catch (error) {
    console.warn('[LIVE renderer] batch fallback failed; using live transcript', { provider, reason, error })
    return undefined
  } finally {
    timing.transformFinishedAt = performance.now()
  }
}
