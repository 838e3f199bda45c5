/** Measures the stages between the stop and the paste. Each dictation reports them once to the main log. */
import type { LiveResult } from '../../../shared/liveTranscription'
import type { LocalLlmTiming } from '../../../shared/localLlm'
import { countWords } from '../../../shared/text/phrases'
import type { LiveTranscript } from './liveTranscript'

/**
 * rewriteLocally sets 'local-prompt' only after the model has answered, so a skipped or failed
 * rewrite does not claim it.
 */
type TransformKind = 'local-deterministic' | 'batch_fallback' | 'translation' | 'cleanup' | 'skipped' | 'local-prompt'

/** Values of `performance.now()`. */
export interface PipelineTiming {
  /**
   * The only mark that is required, because the total is measured from it. The others stay unset
   * when their stage did not run.
   */
  processorStartedAt: number
  liveAwaitStartedAt?: number
  liveResultAt?: number
  /** The span of the recheck, translation, cleanup or on-device rewrite. */
  transformStartedAt?: number
  /**
   * rewriteLocally leaves this unset when the model fails, so its start alone makes no span and
   * transformMs is reported as 0.
   */
  transformFinishedAt?: number
  transformKind?: TransformKind
  transformModel?: string
  /** The on-device rewrite first waits for the text to be saved in the history. */
  historyReadyStartedAt?: number
  historyReadyAt?: number
  localPromptTiming?: LocalLlmTiming
  /**
   * Compares the first run of letters or digits in lower case, so "Hello," and "hello" count as
   * preserved.
   */
  firstWordPreserved?: boolean
  /**
   * This span encloses the text processing, the wait for the history and the rewrite. Adding it to
   * transformMs or historyWaitMs would count time twice.
   */
  localProcessingStartedAt?: number
  localProcessingFinishedAt?: number
  /**
   * Set only by pasteText. A text that came too late to be pasted leaves it unset, and
   * pasteToCompletedMs is null.
   */
  pasteRequestedAt?: number
  completedAt?: number
}

export const createPipelineTiming = (): PipelineTiming => ({ processorStartedAt: performance.now() })

/** Whole milliseconds; null unless both times are set. */
export const span = (from?: number | null, to?: number | null) => (from && to ? Math.round(to - from) : null)

/** Measured from the stop tap, or from the end of the audio if the tap time is unknown. */
export const getSttAfterStopMs = ({ stopTapAt, audioEndAt, finalAt }: LiveResult['metrics']) =>
  span(stopTapAt, finalAt) ?? span(audioEndAt, finalAt)

/**
 * Each missing figure becomes null, so the log entry has the same keys even if the rewrite did not
 * run and there is no model timing.
 */
const onDeviceFigures = (
  { localPromptTiming: llm, firstWordPreserved }: PipelineTiming,
  metrics: LiveResult['metrics'],
) => ({
  asrSessionStartMs: metrics.sessionStartMs ?? null,
  startupBufferedAudioMs: metrics.startupBufferedAudioMs ?? null,
  llmQueueMs: llm?.queueMs ?? null,
  llmVerifyMs: llm?.verifyMs ?? null,
  llmLoadMs: llm?.loadMs ?? null,
  llmPrepareMs: llm?.prepareMs ?? null,
  llmFirstTokenMs: llm?.firstTokenMs ?? null,
  llmFirstTextMs: llm?.firstTextMs ?? null,
  llmGenerationMs: llm?.generationAfterFirstTokenMs ?? null,
  llmTotalMs: llm?.totalMs ?? null,
  llmPromptTokens: llm?.promptTokens ?? null,
  llmMatchingPrefixTokens: llm?.matchingPrefixTokens ?? null,
  llmEvaluatedInputTokens: llm?.evaluatedInputTokens ?? null,
  llmOutputTokens: llm?.outputTokens ?? null,
  firstWordPreserved: firstWordPreserved ?? null,
})

/**
 * Call it after completedAt is set, or the total is null. Two clocks meet here: the marks in
 * `timing` come from performance.now(), while stopTapAt is compared with Date.now(). A span must
 * take both ends from the same clock.
 */
export function reportPipelineTiming(
  timing: PipelineTiming,
  { provider, result }: LiveTranscript,
  finalProcessedText: string,
): void {
  const { sessionId, resolveSource, stopTapAt, audioEndAt, finalAt } = result.metrics
  // A processor start of 1200 and an end of 1850.4 give a totalProcessorMs of 650.
  const figures = {
    runId: sessionId,
    provider,
    resolveSource,
    transformKind: timing.transformKind ?? null,
    transformModel: timing.transformModel ?? null,
    captureTailMs: span(stopTapAt, audioEndAt),
    sttFinalizationMs: span(audioEndAt, finalAt),
    sttFromStopTapMs: span(stopTapAt, finalAt),
    sttAfterStopMs: getSttAfterStopMs(result.metrics),
    liveAwaitMs: span(timing.liveAwaitStartedAt, timing.liveResultAt),
    transformMs: span(timing.transformStartedAt, timing.transformFinishedAt) ?? 0,
    historyWaitMs: span(timing.historyReadyStartedAt, timing.historyReadyAt),
    localProcessingMs: span(timing.localProcessingStartedAt, timing.localProcessingFinishedAt),
    pasteToCompletedMs: span(timing.pasteRequestedAt, timing.completedAt),
    totalProcessorMs: span(timing.processorStartedAt, timing.completedAt),
    textLength: finalProcessedText.length,
    words: countWords(finalProcessedText),
    stopTapToPasteRequestMs: span(stopTapAt, Date.now()),
    ...(provider === 'local' && onDeviceFigures(timing, result.metrics)),
  }
  // A null prints as n/a, but a measured 0 prints as 0ms.
  const { captureTailMs, sttFinalizationMs, transformMs, stopTapToPasteRequestMs } = figures
  console.log(
    `[LIVE FINALIZATION] tail=${captureTailMs ?? 'n/a'}ms stt=${sttFinalizationMs ?? 'n/a'}ms ` +
      `cleanup=${transformMs}ms stop-to-paste=${stopTapToPasteRequestMs ?? 'n/a'}ms`,
  )
  console.log(provider === 'local' ? '[LOCAL_PIPELINE_TIMING]' : '[LIVE renderer] pipeline timing', figures)
  window.desktopAPI.logLiveTiming('PIPELINE_COMPLETED', figures)
}
