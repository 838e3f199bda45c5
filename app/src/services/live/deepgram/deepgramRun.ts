/** Deepgram's streaming protocol. It has no closing message, so the run resolves shortly after the last words. */
import type { LivePcmChunk, LiveSessionOptions } from '../../../shared/liveTranscription'
import { countWords } from '../../../shared/text/phrases'
import { getLanguageHints } from '../../settings/languageSettings'
import {
  describeGrace,
  FINAL_AUDIO_COVERAGE_SETTLE_MS,
  type FinalAudioCoverageResult,
  finalAudioCoverage,
  latestWordEndSeconds,
  pcmDurationSeconds,
} from '../socketRun/finalAudioCoverage'
import { createLanguageCount } from '../socketRun/languageCount'
import { secondsBetween, type UsageReport } from '../socketRun/liveUsage'
import { joinTexts, trimmedText } from '../socketRun/messageFields'
import { type RunEnding, SocketRun, type SocketService } from '../socketRun/socketRun'
import { buildDeepgramWebSocketUrl, createDeepgramTemporaryToken } from './deepgramConnection'
import { resolveDeepgramRecognitionLanguage } from './deepgramLanguageSupport'

/**
 * Used in `onFinalAfterStop` when a final result arrives after the stop. The wait is shorter the
 * more clearly the result marks an end.
 */
const DEEPGRAM_FINALIZE_GRACE_MS = { speechFinal: 180, finalSegment: 300, emptyFinalAck: 80 }
const KEEPALIVE_INTERVAL_MS = 4000

const DEEPGRAM: SocketService = {
  provider: 'deepgram',
  codePrefix: 'deepgram-live',
  name: 'Deepgram',
  logTag: '[DG-LIVE renderer]',
  socketError: 'Deepgram websocket connection failed.',
  socketClosed: () => 'Deepgram websocket closed before completion.',
  endFrame: JSON.stringify({ type: 'Finalize' }),
}

/**
 * Every field is optional because the message comes from the network, so the handlers test each
 * value before they use it.
 */
interface DeepgramMessage {
  type?: string
  is_final?: boolean
  speech_final?: boolean
  channel?: {
    alternatives?: {
      transcript?: string
      words?: { end?: number }[]
      languages?: { language?: string; confidence?: number; score?: number }[]
    }[]
  }
  last_word_end?: number
}

export class DeepgramRun extends SocketRun {
  /**
   * Field initialisers run after `super`, so `this.options` is already set. The language is fixed
   * for the whole run, which keeps the address in `connect` and the model in `identity` in
   * agreement.
   */
  private readonly language = resolveDeepgramRecognitionLanguage(this.options.languageHints ?? getLanguageHints())
  private readonly finalSegments: string[] = []
  /**
   * Replaced by each new interim result and cleared by the final one, which repeats the same
   * words. Without the clearing, `text` would contain them twice.
   */
  private latestInterim = ''
  private latestFinalWordEndSeconds = 0
  private readonly languages = createLanguageCount()
  private languageConfidence: number | null = null
  private lastAudioSentAt = 0

  constructor(options: LiveSessionOptions = {}) {
    super(DEEPGRAM, options, {})
  }

  override pushChunk(chunk: LivePcmChunk): void {
    this.lastAudioSentAt = performance.now()
    super.pushChunk(chunk)
  }

  protected async connect() {
    const { token, websocketUrl, liveSessionId } = await createDeepgramTemporaryToken()
    this.metrics.liveSessionId = liveSessionId
    // The token travels as a WebSocket subprotocol, because a browser's WebSocket can't set an
    // authorization header.
    return { url: buildDeepgramWebSocketUrl(websocketUrl, this.language), protocols: ['bearer', token] }
  }

  protected onOpen(): void {
    this.report.socketOpened()
    // Starts the quiet period at the opening, so the time spent connecting isn't counted as
    // silence.
    this.lastAudioSentAt = performance.now()
    this.reserveUsage(this.identity)
    this.keepAlive()
    this.startStreaming()
  }

  /** Deepgram closes a socket that stays quiet for ten seconds. */
  private keepAlive(): void {
    // Checks every four seconds and schedules itself again until the audio ends. If the last chunk
    // came 0.1 s after one check, the next finds 3.9 s of quiet and sends nothing; the one after
    // finds 7.9 s and sends, still within the ten seconds.
    this.after(KEEPALIVE_INTERVAL_MS, () => {
      if (this.hasAudioEnded) return
      if (performance.now() - this.lastAudioSentAt >= KEEPALIVE_INTERVAL_MS) this.send({ type: 'KeepAlive' })
      this.keepAlive()
    })
  }

  protected onMessage(message: DeepgramMessage): void {
    if (message.type === 'Results') this.onResults(message)
    else if (message.type === 'UtteranceEnd') this.onUtteranceEnd(message)
    else if (message.type === 'SpeechStarted') this.report.speechState(true)
    else this.report.log('message', { type: message.type })
  }

  private onResults({ channel, is_final, speech_final }: DeepgramMessage): void {
    const [isFinal, speechFinal] = [is_final === true, speech_final === true]
    const alternative = channel?.alternatives?.[0]
    const text = trimmedText(alternative?.transcript)
    const detected = alternative?.languages?.[0]
    if (detected?.language) {
      // Interim results add no weight, since their words come again. The confidence below is
      // simply that of the latest result that named a language.
      this.languages.add(detected.language, isFinal ? text.length : 0)
      this.languageConfidence = detected.confidence ?? detected.score ?? null
    }
    // An empty result leaves the last interim text in place, so words that were heard but not
    // confirmed aren't lost.
    if (text) {
      this.metrics.firstPartialAt ??= this.now()
      this.report.textArrived('deepgram-text', isFinal)
      this.latestInterim = isFinal ? '' : text
    }
    if (speechFinal) this.report.speechState(false)
    if (text && isFinal) {
      this.finalSegments.push(text)
      // The maximum keeps the position from moving back when a segment has no word times, which
      // counts as 0.
      this.latestFinalWordEndSeconds = Math.max(this.latestFinalWordEndSeconds, latestWordEndSeconds(alternative) ?? 0)
      this.report.turnFinalized()
    }
    // While recording goes on, a final result is just collected. Only after the stop can it bring
    // the run to its end.
    if (!this.hasAudioEnded) return
    this.report.timing('DEEPGRAM_POST_STOP_RESULT', {
      isFinal,
      speechFinal,
      hasText: text !== '',
      transcriptLength: text.length,
      afterStopMs: this.msSinceStop,
    })
    if (isFinal) this.onFinalAfterStop(text !== '', speechFinal)
  }

  private onFinalAfterStop(hasText: boolean, speechFinal: boolean): void {
    if (!hasText) {
      // An empty final result has no new words to wait for, so a short grace is enough if there is
      // text. Without text nothing is scheduled here, and the run goes on waiting for words or the
      // result timeout.
      if (this.text()) this.finalizeAfter(DEEPGRAM_FINALIZE_GRACE_MS.emptyFinalAck, 'empty_finalize_ack')
      return
    }
    // Coverage is tested first because it compares the recognised words with the length of the
    // recording. `speech_final` marks merely the end of an utterance and gets 180 ms; a plain
    // final segment gets 300 ms, as more may follow.
    const coverage = this.coverageOf(this.latestFinalWordEndSeconds)
    if (coverage.covers) this.finalizeAfter(FINAL_AUDIO_COVERAGE_SETTLE_MS, 'final_audio_covered', coverage)
    else if (speechFinal) this.finalizeAfter(DEEPGRAM_FINALIZE_GRACE_MS.speechFinal, 'speech_final', coverage)
    else this.finalizeAfter(DEEPGRAM_FINALIZE_GRACE_MS.finalSegment, 'final_segment', coverage)
  }

  /** The end of an earlier utterance must not resolve words that are not final yet. */
  private onUtteranceEnd({ last_word_end }: DeepgramMessage): void {
    this.report.speechState(false)
    this.report.turnFinalized()
    if (!this.hasAudioEnded || !this.text()) return
    const coverage = this.coverageOf(last_word_end)
    // If the audio isn't covered, this event schedules nothing, and a later result or the timeout
    // ends the run.
    if (coverage.covers) this.finalizeAfter(FINAL_AUDIO_COVERAGE_SETTLE_MS, 'utterance_end_audio_covered', coverage)
  }

  private coverageOf(latestFinalEndSeconds?: number) {
    const audioDurationSeconds = pcmDurationSeconds(this.feed.keptBytes())
    return finalAudioCoverage({ audioDurationSeconds, latestFinalEndSeconds, captureTailMs: this.metrics.tailMs })
  }

  private finalizeAfter(graceMs: number, reason: string, coverage?: FinalAudioCoverageResult): void {
    this.report.timing('DEEPGRAM_FINALIZE_GRACE', describeGrace(graceMs, reason, coverage))
    this.resolveAfter(graceMs, `finalize_grace_${reason}`)
  }

  protected onAudioEnd(): void {
    const { stopTapAt, tailMs, tailReason } = this.metrics
    this.feed.end()
    this.report.timing('FINALIZE_SENT', { stopTapAt, tailMs, tailReason })
  }

  protected onResultTimeout(): void {
    this.endUnfinished(this.text() ? 'safety_timeout_with_text' : 'safety_timeout_empty')
  }

  protected text(): string {
    // The interim text goes last, as it follows the final segments in time. Including it keeps the
    // latest words when no final result arrives for them.
    return joinTexts([...this.finalSegments, this.latestInterim])
  }

  protected override recognisedSeconds(): number {
    // Counts final words only, so it stays 0 while there are just interim results.
    return this.latestFinalWordEndSeconds
  }

  protected conclude(text: string) {
    this.report.timing('DEEPGRAM_RESOLVED', this.resolution(text))
    return { languageCode: this.languages.main(), languageConfidence: this.languageConfidence }
  }

  protected override release(ending: RunEnding): void {
    // Sent for each ending that is released, successful or not, and before the base class does its
    // own release.
    this.send({ type: 'CloseStream' })
    super.release(ending)
  }

  protected usageReport({ status }: RunEnding): UsageReport | undefined {
    const { liveSessionId, wsOpenedAt, finalAt, firstAudioChunkAt, audioEndAt } = this.metrics
    // Usage is reserved in `onOpen`, so a socket that never opened has nothing to finish or
    // cancel.
    if (wsOpenedAt === null) return undefined
    if (status !== 'success') {
      // The status `cancelled` is reported as `deepgram-client-cancel`; other statuses are
      // appended unchanged.
      return { cancel: { liveSessionId, source: `deepgram-client-${status === 'cancelled' ? 'cancel' : status}` } }
    }
    const sessionDurationSeconds = secondsBetween(wsOpenedAt, finalAt)
    // Without a measurable duration no report is made, neither a finish nor a cancel.
    if (!sessionDurationSeconds) return undefined
    return {
      finish: {
        ...this.identity,
        sessionDurationSeconds,
        audioDurationSeconds: secondsBetween(firstAudioChunkAt, audioEndAt),
        wordCount: countWords(this.text()),
        source: 'deepgram-local-timestamps',
      },
    }
  }

  /**
   * A getter and not a field, because `liveSessionId` is known only after `connect`. The
   * reservation and the final report both use it, so they name the same session and model.
   */
  private get identity() {
    const model = this.language === 'multi' ? 'nova-3-multi' : 'nova-3'
    return { liveSessionId: this.metrics.liveSessionId, provider: 'deepgram', model }
  }
}
