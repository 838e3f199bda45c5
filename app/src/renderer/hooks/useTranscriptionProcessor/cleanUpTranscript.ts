/*
 * Decides whether a repaired live transcript goes to a cloud model and returns either the model's
 * text or the text it was given. `planCleanup` supplies the decision, the prompt and the glossary
 * terms; a negative decision returns before any request is sent. Otherwise one request runs under
 * a time limit, and its start, end, kind and model are written to the shared `timing` object. A
 * failed request is caught here, so the caller still gets text to paste.
 */
import { isHighValueCleanupReason } from '../../../services/live/assemblyAiLiveCleanupPolicy'
import { getLiveCleanupRequestProvider } from '../../../services/live/liveCleanupRouting'
import { getLanguageHints } from '../../../services/settings/languageSettings'
import { readError } from '../../../shared/errors'
import { countWords } from '../../../shared/text/phrases'
import { planCleanup, type Repairs } from './cleanupPlan'
import type { FinalizeContext, FinishedTranscript, LiveTranscript } from './liveTranscript'

/** Time-outs for a cleanup that the text really needs, and for any other. */
const TIMEOUT_MS = { highValue: 12_000, other: 3500 }

/** Has a cloud language model clean up the text if that is worth the wait. On failure the text is left unchanged. */
export async function cleanUpTranscript(
  text: string,
  repairs: Repairs,
  transcript: LiveTranscript,
  { run, settings, timing }: FinalizeContext,
): Promise<FinishedTranscript> {
  const { provider, result } = transcript
  const { decision, prompt, glossaryTerms } = planCleanup(text, repairs, transcript, settings)
  const { reason, words } = decision
  const logTiming = (event: string, figures: object) =>
    window.desktopAPI.logLiveTiming(event, { runId: result.metrics.sessionId, provider, reason, ...figures })
  console.log('[LIVE renderer] cleanup decision', { provider, promptPresent: Boolean(prompt), ...decision })
  logTiming('CLEANUP_DECISION', { run: decision.run, hasText: true, textLength: text.length, words })
  // Shared result for three cases: cleanup not needed, a blank answer, and a failed request. The
  // false flag tells the caller that no model has handled the glossary yet.
  const unchanged = { text, neuralGlossaryApplied: false }
  if (!decision.run) {
    // A kind that was set earlier in the run is kept.
    timing.transformKind ??= 'skipped'
    return unchanged
  }

  logTiming('CLEANUP_STARTED', { words })
  const startedAt = performance.now()
  timing.transformStartedAt = startedAt
  try {
    // Without an active prompt, `prompt` is undefined and spreading it adds no fields. A rejection
    // caused by `run.signal` ends in the catch below like any other, so a cancelled run also gets
    // the unchanged text.
    const answer = await run.cleanUpText(text, {
      styleMode: settings.styleMode,
      ...prompt,
      timeoutMs: isHighValueCleanupReason(reason) ? TIMEOUT_MS.highValue : TIMEOUT_MS.other,
      signal: run.signal,
      inputTurns: result.liveMetadata?.turnCount,
      languageHints: getLanguageHints(),
      glossaryTerms,
      provider: getLiveCleanupRequestProvider(provider),
      structureHint: { list: decision.listDetected, email: decision.emailDetected },
    })
    timing.transformKind = 'cleanup'
    timing.transformModel = answer.modelUsed ?? answer.debug?.modelUsed
    const { latencyMs: cleanupMs, serverLatencyMs, transportLatencyMs, completionTokens } = answer
    const figures = { cleanupMs, serverLatencyMs, transportLatencyMs, completionTokens, words: countWords(answer.text) }
    console.log('[LIVE renderer] cleanup complete', { provider, ...figures, modelUsed: timing.transformModel })
    logTiming('CLEANUP_COMPLETED', figures)
    // An answer of " " counts as blank. The flag is true only if terms were sent along: with two
    // terms it is true, with none it is false.
    return answer.text?.trim() ? { text: answer.text, neuralGlossaryApplied: glossaryTerms.length > 0 } : unchanged
  } catch (error) {
    const { name, code, status, message } = readError(error)
    console.warn('[LIVE renderer] cleanup failed; using raw live transcript', { provider, name, code, status, message })
    logTiming('CLEANUP_FAILED', { cleanupMs: Math.round(performance.now() - startedAt) })
    return unchanged
  } finally {
    // Runs after success and failure alike, so a run with a start time also gets an end time.
    timing.transformFinishedAt = performance.now()
  }
}
