/** The times of an on-device run and how they are reported. Never any recognised text. */
import type { LiveMetrics, LiveSessionOptions } from '../shared/liveTranscription'
import type { LocalAsrResult } from '../shared/localAsr'

/** Times are milliseconds since the epoch, null until they happen. */
export interface LocalRunMetrics extends LiveMetrics {
  startedAt: number
  startTapAt: number
  firstAudioSentAt: number | null
  sessionReadyAt: number | null
  startupBufferedChunks?: number
  modelLoadWaitMs?: number
  modelColdStart?: boolean
}

type TimingListener = LiveSessionOptions['onTimingEvent']

export function createLocalRunMetrics(sessionId: string, startedAt: number, startTapAt?: number): LocalRunMetrics {
  return {
    sessionId,
    startedAt,
    startTapAt: startTapAt ?? startedAt,
    firstAudioChunkAt: null,
    firstAudioSentAt: null,
    sessionReadyAt: null,
    firstPartialAt: null,
    audioEndAt: null,
    stopTapAt: null,
    finalAt: null,
    resolveSource: null,
  }
}

const between = (from: number | null, to: number | null) => (from === null || to === null ? null : to - from)

const audioAfterTap = ({ startTapAt, firstAudioChunkAt, firstAudioSentAt }: LocalRunMetrics) => ({
  firstChunkAfterTapMs: between(startTapAt, firstAudioChunkAt),
  firstSendAfterTapMs: between(startTapAt, firstAudioSentAt),
})

function emit(listener: TimingListener, name: string, payload: Record<string, unknown>): void {
  try {
    listener?.(name, { provider: 'local', ...payload })
  } catch {
    // A broken report must not cost the dictation.
  }
}

export function reportSessionReady(metrics: LocalRunMetrics, listener: TimingListener): void {
  const { sessionId: runId, sessionStartMs, modelLoadWaitMs, modelColdStart } = metrics
  const { startupBufferedChunks, startupBufferedAudioMs } = metrics
  const start = { runId, modelLoadWaitMs, modelColdStart, startupBufferedChunks, startupBufferedAudioMs }
  console.info('[LOCAL_ASR_TIMING] session ready', { ...start, sessionStartMs, ...audioAfterTap(metrics) })
  emit(listener, 'LOCAL_SESSION_STARTED', { ...start, startMs: sessionStartMs })
}

export function reportFinal(metrics: LocalRunMetrics, answer: LocalAsrResult, listener: TimingListener): void {
  const { sessionId: runId, startTapAt, stopTapAt, audioEndAt, finalAt } = metrics
  const { audioSeconds, computeRtf, tailMs } = answer
  const afterStopMs = between(stopTapAt, finalAt)
  const figures = {
    runId,
    sessionStartMs: metrics.sessionStartMs,
    ...audioAfterTap(metrics),
    sessionReadyAfterTapMs: between(startTapAt, metrics.sessionReadyAt),
    firstPartialAfterTapMs: between(startTapAt, metrics.firstPartialAt),
    startupBufferedAudioMs: metrics.startupBufferedAudioMs,
    audioSeconds,
  }
  console.info('[LOCAL_ASR_TIMING] final', {
    ...figures,
    captureTailMs: between(stopTapAt, audioEndAt),
    finalizationMs: between(audioEndAt, finalAt),
    stopToFinalMs: afterStopMs,
  })
  console.log('[Vudedir Local] final text ready', {
    runId,
    afterStopMs,
    audioSeconds,
    computeRtf: computeRtf && Number(computeRtf.toFixed(3)),
  })
  emit(listener, 'LOCAL_FINAL', { ...figures, tailMs, computeRtf, afterStopMs })
}
