/** Where the time between a stop and the pasted text goes. Each dictation reports it once, to the main log. */
import type { LiveResult } from '../../../shared/liveTranscription'
import { countWords } from '../../../shared/text/phrases'
import type { LiveTranscript } from './liveTranscript'

export type TransformKind = 'local-deterministic' | 'batch_fallback' | 'translation' | 'cleanup' | 'skipped'

/** Times of `performance.now`. */
export interface PipelineTiming {
  processorStartedAt: number
  liveAwaitStartedAt?: number
  liveResultAt?: number
  /** A language model works on the text. */
  transformStartedAt?: number
  transformFinishedAt?: number
  transformKind?: TransformKind
  transformModel?: string
  localProcessingStartedAt?: number
  localProcessingFinishedAt?: number
  pasteRequestedAt?: number
  completedAt?: number
}

export const createPipelineTiming = (): PipelineTiming => ({ processorStartedAt: performance.now() })

/** Whole milliseconds; null unless both moments have come. */
export const span = (from?: number | null, to?: number | null) => (from && to ? Math.round(to - from) : null)

/** Since the stop tap, or since the end of the audio when nobody knows of the tap. */
export const millisecondsOfSpeechService = ({ stopTapAt, audioEndAt, finalAt }: LiveResult['metrics']) =>
  span(stopTapAt, finalAt) ?? span(audioEndAt, finalAt)

export function reportPipelineTiming(
  timing: PipelineTiming,
  { provider, result }: LiveTranscript,
  finalProcessedText: string,
): void {
  const { sessionId, resolveSource, stopTapAt, audioEndAt, finalAt } = result.metrics
  const figures = {
    runId: sessionId,
    provider,
    resolveSource,
    transformKind: timing.transformKind ?? null,
    transformModel: timing.transformModel ?? null,
    captureTailMs: span(stopTapAt, audioEndAt),
    sttFinalizationMs: span(audioEndAt, finalAt),
    sttFromStopTapMs: span(stopTapAt, finalAt),
    sttAfterStopMs: millisecondsOfSpeechService(result.metrics),
    liveAwaitMs: span(timing.liveAwaitStartedAt, timing.liveResultAt),
    transformMs: span(timing.transformStartedAt, timing.transformFinishedAt) ?? 0,
    localProcessingMs: span(timing.localProcessingStartedAt, timing.localProcessingFinishedAt),
    pasteToCompletedMs: span(timing.pasteRequestedAt, timing.completedAt),
    totalProcessorMs: span(timing.processorStartedAt, timing.completedAt),
    textLength: finalProcessedText.length,
    words: countWords(finalProcessedText),
    stopTapToPasteRequestMs: span(stopTapAt, Date.now()),
  }
  const { captureTailMs, sttFinalizationMs, transformMs, stopTapToPasteRequestMs } = figures
  console.log(
    `[LIVE FINALIZATION] tail=${captureTailMs ?? 'n/a'}ms stt=${sttFinalizationMs ?? 'n/a'}ms ` +
      `cleanup=${transformMs}ms stop-to-paste=${stopTapToPasteRequestMs ?? 'n/a'}ms`,
  )
  console.log(provider === 'local' ? '[LOCAL_PIPELINE_TIMING]' : '[LIVE renderer] pipeline timing', figures)
  window.desktopAPI.logLiveTiming('PIPELINE_COMPLETED', figures)
}
