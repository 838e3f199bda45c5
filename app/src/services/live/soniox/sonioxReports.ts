/** What others learn of a run: that speech is heard, and how long each phase took. Nothing that was said is among it. */
import type { LiveMetrics, LiveSessionOptions } from '../../../shared/liveTranscription'
import { countWords } from '../../../shared/text/phrases'
import type { SonioxResponse } from './sonioxResponses'

/**
 * These fields are filled in while the run goes on; null means that the value is not known yet.
 */
export interface SonioxMetrics extends LiveMetrics {
  sonioxRegion: string
  sonioxRequestId: string | null
  /** How far the service has come in the audio. */
  finalAudioProcMs: number | null
  totalAudioProcMs: number | null
}

/**
 * Only the start is stamped here. The region stays 'global' until a caller puts in another one.
 */
export const createSonioxMetrics = (sessionId: string): SonioxMetrics => ({
  sessionId,
  sessionStartedAt: Date.now(),
  firstAudioChunkAt: null,
  firstPartialAt: null,
  audioEndAt: null,
  stopTapAt: null,
  finalAt: null,
  wsOpenedAt: null,
  wsClosedAt: null,
  resolveSource: null,
  liveSessionId: null,
  sonioxRegion: 'global',
  sonioxRequestId: null,
  finalAudioProcMs: null,
  totalAudioProcMs: null,
})

type Listener = 'onTimingEvent' | 'onTranscriptActivity' | 'onProviderSpeechState' | 'onTurnFinalized'

/**
 * Keeps the `metrics` object itself and reads it at each call, so the caller must update it before
 * it reports. `received`, for instance, sends the audio progress found there, not that in the
 * response it is given.
 */
export function createSonioxReports(options: LiveSessionOptions, metrics: SonioxMetrics) {
  /** A fault of a listener must not cost the user the text. */
  function tell<Name extends Listener>(name: Name, ...news: Parameters<NonNullable<LiveSessionOptions[Name]>>) {
    const listener = options[name] as ((...news: unknown[]) => void) | undefined
    try {
      listener?.(...news)
    } catch (error) {
      console.warn(`[SONIOX-LIVE renderer] ${name} failed`, error)
    }
  }

  // `details` is spread last, so a key of the same name in it would replace the run id or the
  // provider.
  const time = (event: string, details: Record<string, unknown>) =>
    tell('onTimingEvent', event, { runId: metrics.sessionId, provider: 'soniox', ...details })

  // Null as long as no stop was recorded. A stop at 1000 and a result at 1250 give 250.
  const sinceStop = (now: number) => (metrics.stopTapAt ? now - metrics.stopTapAt : null)

  return {
    socketOpened(now: number) {
      const { startTapAt } = options
      // `Number.isFinite` converts nothing, so a missing start time gives null instead of NaN.
      time('LIVE_SOCKET_OPEN', { socketOpenMs: Number.isFinite(startTapAt) ? now - Number(startTapAt) : null })
    },

    /** `queued` when the socket is not open yet. */
    audioEnded: (queued: boolean) => time('SONIOX_END_OF_AUDIO_SENT', { queued }),

    received({ finalTokens, finalText, nonFinalText, endpointCount, finished }: SonioxResponse) {
      const now = Date.now()
      const { finalAudioProcMs, totalAudioProcMs } = metrics
      // Results are timed only once the audio has ended.
      if (metrics.audioEndAt !== null) {
        time('SONIOX_POST_STOP_RESULT', {
          finished,
          finalTokenCount: finalTokens.length,
          hasNonFinalText: nonFinalText !== '',
          endpointCount,
          finalAudioProcMs,
          totalAudioProcMs,
          afterStopMs: sinceStop(now),
        })
      }
      if (finalText || nonFinalText) {
        // One provisional word is enough to make the message not final. A message with nothing but
        // an endpoint has no visible text and reports no activity.
        const isFinal = finalTokens.length > 0 && !nonFinalText
        tell('onTranscriptActivity', { detectedAt: now, isFinal, source: 'soniox-text' })
      }
      // An endpoint outranks provisional text in the same message, so the state becomes inactive
      // even if new words have begun. Several endpoints in one message finalize a single turn.
      if (endpointCount > 0) {
        tell('onProviderSpeechState', { active: false, detectedAt: now })
        tell('onTurnFinalized')
      } else if (nonFinalText) tell('onProviderSpeechState', { active: true, detectedAt: now })
    },

    resolved(now: number, text: string) {
      const { resolveSource } = metrics
      const words = countWords(text)
      time('SONIOX_RESOLVED', { resolveSource, sttAfterStopMs: sinceStop(now), textLength: text.length, words })
    },

    settled(summary: Record<string, unknown>) {
      const { resolveSource, sonioxRegion: region, wsOpenedAt } = metrics
      // `wsOpenedAt` keeps its value after the socket closes, so this tells whether it was ever
      // open.
      time('SONIOX_SESSION_SUMMARY', { resolveSource, region, socketOpened: wsOpenedAt !== null, ...summary })
    },
  }
}
