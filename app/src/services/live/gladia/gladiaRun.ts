/** Gladia's real-time protocol. The managed cloud configures the session, so the socket carries only audio and results. */
import type { LiveMetadata, LiveSessionOptions } from '../../../shared/liveTranscription'
import { countWords } from '../../../shared/text/phrases'
import { createGladiaLiveSession } from '../../cloud/supabaseCloud'
import { getLiveSttGlossaryTerms } from '../../settings/glossarySettings'
import { getLanguageHints } from '../../settings/languageSettings'
import {
  describeGrace,
  FINAL_AUDIO_COVERAGE_SETTLE_MS,
  type FinalAudioCoverageResult,
  finalAudioCoverage,
  pcmDurationSeconds,
} from '../socketRun/finalAudioCoverage'
import { createLanguageCount } from '../socketRun/languageCount'
import { secondsBetween, type UsageReport } from '../socketRun/liveUsage'
import { joinTexts, numberOrNull, textOrNull, trimmedText } from '../socketRun/messageFields'
import { locateSegments, type Utterance } from '../socketRun/segments'
import { type RunEnding, SocketRun, type SocketService } from '../socketRun/socketRun'
import { getGladiaEndpointingConfig } from './gladiaLiveSettings'

const GLADIA_MODEL = 'solaria-1'
/**
 * Used after the stop when a final segment does not yet cover the recorded audio. Covered audio
 * gets a settle time instead.
 */
const POST_FINALIZE_GRACE_MS = 300
const PROVIDER_SPEECH_END_SETTLE_MS = 180
const GLADIA_FINAL_AUDIO_COVERAGE_SLACK_MS = 400
const NORMAL_CLOSE = 1000
const STOP_RECORDING = { type: 'stop_recording' }

const GLADIA: SocketService = {
  provider: 'gladia',
  codePrefix: 'gladia-live',
  name: 'Gladia',
  logTag: '[GL-LIVE renderer]',
  socketError: 'Gladia websocket connection failed.',
  socketClosed: () => 'Gladia websocket closed before completion.',
  endFrame: JSON.stringify(STOP_RECORDING),
}

interface GladiaData {
  id?: string
  is_final?: boolean
  utterance?: { text?: string; language?: string; confidence?: number; start?: number; end?: number }
  time?: number
  message?: string
}

interface GladiaMessage {
  type?: string
  data?: GladiaData
  message?: string
}

/**
 * A null id means that the segment cannot be recognised as a duplicate.
 */
type FinalSegment = Utterance & { id: string | null }

function buildGladiaLiveMetadata(finalSegments: FinalSegment[]) {
  const located = locateSegments(finalSegments)
  const count = located.segments.length
  // Both counts are the number of located segments, so three segments give a turn count and a
  // boundary count of 3.
  return { provider: 'gladia', turnCount: count, utteranceBoundaryCount: count, ...located } satisfies LiveMetadata
}

export class GladiaRun extends SocketRun<{ gladiaSessionId: string | null; gladiaRegion: string | null }> {
  private readonly finalSegments: FinalSegment[] = []
  /**
   * At most one interim is held: a newer one replaces it, and an accepted final clears it.
   */
  private latestInterim = ''
  private readonly languages = createLanguageCount()
  private languageConfidence: number | null = null

  constructor(options: LiveSessionOptions = {}) {
    super(GLADIA, options, { gladiaSessionId: null, gladiaRegion: null })
  }

  protected async connect() {
    const preset = getGladiaEndpointingConfig()
    const { id, websocketUrl, liveSessionId, gladiaRegion } = await createGladiaLiveSession({
      languageHints: getLanguageHints(),
      glossaryTerms: getLiveSttGlossaryTerms(),
      endpointing: preset.endpointingSeconds,
      maximumDurationWithoutEndpointing: preset.maximumDurationWithoutEndpointingSeconds,
      speechThreshold: preset.speechThreshold,
    })
    // The reservation and the usage reports are tied to this id, so the run fails here, before an
    // address for the socket is returned.
    if (!liveSessionId) throw this.error('session-missing', 'Cloud Run did not return a Gladia live session.')
    Object.assign(this.metrics, { liveSessionId, gladiaSessionId: id, gladiaRegion })
    return { url: websocketUrl }
  }

  protected onOpen(): void {
    this.report.socketOpened()
    // `identity` reads the session id and region that `connect` stored, so this cannot run
    // earlier. The reservation is requested before any audio is streamed.
    this.reserveUsage(this.identity)
    this.startStreaming()
  }

  protected onMessage({ type, data, message }: GladiaMessage): void {
    if (type === 'transcript') this.onTranscript(data ?? {})
    else if (type === 'speech_start') this.report.speechState(true)
    else if (type === 'speech_end') this.onSpeechEnd(data?.time)
    else if (type === 'error') this.fail(this.error('api-error', data?.message || message || 'Gladia live API error.'))
    else this.report.log('message', { type })
  }

  private onTranscript({ id, is_final, utterance }: GladiaData): void {
    const text = trimmedText(utterance?.text)
    const language = textOrNull(utterance?.language)
    if (language) {
      // A final counts with its text length, an interim with 0. A final of 40 characters adds 40,
      // however many interims came before it. The confidence is that of the latest message that
      // named a language.
      this.languages.add(language, is_final ? text.length : 0)
      this.languageConfidence = numberOrNull(utterance?.confidence)
    }
    // A message without text may still have named a language, so this check comes after the count.
    // It neither marks the first partial nor clears the interim.
    if (!text) return
    this.metrics.firstPartialAt ??= this.now()
    this.report.textArrived('gladia-text', is_final === true)
    if (is_final !== true) {
      this.latestInterim = text
      return
    }
    const [audioStartSeconds, audioEndSeconds] = [numberOrNull(utterance?.start), numberOrNull(utterance?.end)]
    this.onFinal({ id: textOrNull(id), text, audioStartSeconds, audioEndSeconds })
  }

  private onFinal(segment: FinalSegment): void {
    // A repeated id returns before the interim is cleared or a grace period starts. Segments
    // without an id are always added.
    if (segment.id && this.finalSegments.some(({ id }) => id === segment.id)) {
      this.report.log('duplicate final segment ignored', { id: segment.id })
      return
    }
    this.finalSegments.push(segment)
    // The final replaces the interim it grew from. Otherwise "hello wor" followed by "hello world"
    // would leave both in `text()`.
    this.latestInterim = ''
    this.report.turnFinalized()
    if (!this.hasAudioEnded) return
    // The new segment is already in the list, so its end counts here. If the finals reach the end
    // of the audio, the settle time applies, otherwise the grace of 300 ms.
    const coverage = this.coverageOf(this.recognisedSeconds())
    if (coverage.covers) this.finalizeAfter(FINAL_AUDIO_COVERAGE_SETTLE_MS, 'final_audio_covered', coverage)
    else this.finalizeAfter(POST_FINALIZE_GRACE_MS, 'final_segment', coverage)
  }

  private onSpeechEnd(time?: number): void {
    this.report.speechState(false)
    // During the recording a speech end is only a pause. After the stop it can finish the run only
    // if there is some text, be it just an interim.
    if (!this.hasAudioEnded || !this.text()) return
    const coverage = this.coverageOf(time)
    // If the audio is not covered, no grace period starts here, and the run goes on waiting for a
    // final, a close or the timeout.
    if (coverage.covers) {
      this.finalizeAfter(PROVIDER_SPEECH_END_SETTLE_MS, 'provider_speech_end_audio_covered', coverage)
    }
  }

  /**
   * Compares the end of recognition, in seconds, with the length of the kept audio. `onFinal`
   * passes the latest segment end, `onSpeechEnd` the time from Gladia's message.
   */
  private coverageOf(latestFinalEndSeconds?: number) {
    return finalAudioCoverage({
      audioDurationSeconds: pcmDurationSeconds(this.feed.keptBytes()),
      latestFinalEndSeconds,
      captureTailMs: this.metrics.tailMs,
      slackMs: GLADIA_FINAL_AUDIO_COVERAGE_SLACK_MS,
    })
  }

  private finalizeAfter(graceMs: number, reason: string, coverage: FinalAudioCoverageResult): void {
    this.report.timing('GLADIA_FINALIZE_GRACE', describeGrace(graceMs, reason, coverage))
    // The reason becomes part of the resolve source, for example 'finalize_grace_final_segment',
    // which `conclude` logs.
    this.resolveAfter(graceMs, `finalize_grace_${reason}`)
  }

  protected onAudioEnd(): void {
    this.feed.end()
  }

  protected onResultTimeout(): void {
    // Text that has arrived is kept, even if it is only an interim. Without any, the run is
    // cancelled.
    if (this.text()) this.endUnfinished('timeout_with_text')
    else this.cancel()
  }

  /** Gladia has no closing message: a normal close says that it has finished. */
  protected override onClose(closeCode: number): void {
    if (this.hasAudioEnded && closeCode === NORMAL_CLOSE) this.resolve('socket_closed_after_audio_end')
    else super.onClose(closeCode)
  }

  protected text(): string {
    // The interim goes last because it follows the finals in time, so words that were never
    // finalised are still in the result.
    return joinTexts([...this.finalSegments.map(({ text }) => text), this.latestInterim])
  }

  protected override recognisedSeconds(): number {
    // The leading 0 keeps an empty list from giving -Infinity, and a missing end counts as 0: ends
    // of 1.2, null and 3.4 give 3.4. Taking the maximum makes the order of arrival irrelevant.
    return Math.max(0, ...this.finalSegments.map(({ audioEndSeconds }) => audioEndSeconds ?? 0))
  }

  protected conclude() {
    const liveMetadata = buildGladiaLiveMetadata(this.finalSegments)
    const { turnCount, utteranceBoundaryCount } = liveMetadata
    const { resolveSource } = this.metrics
    this.report.timing('GLADIA_SEGMENTS_RESOLVED', { resolveSource, turnCount, utteranceBoundaryCount })
    return { languageCode: this.languages.main(), languageConfidence: this.languageConfidence, liveMetadata }
  }

  protected override release(ending: RunEnding): void {
    // Sent for every kind of ending, and before the base class releases the run.
    this.send(STOP_RECORDING)
    super.release(ending)
  }

  /** Only a cancel releases the reservation: a failed session is recorded like a finished one. */
  protected usageReport({ status }: RunEnding): UsageReport | undefined {
    const { liveSessionId, wsOpenedAt, finalAt, wsClosedAt, firstAudioChunkAt, audioEndAt } = this.metrics
    // Usage is reserved in `onOpen`, so a run whose socket never opened has nothing to cancel or
    // record.
    if (wsOpenedAt === null) return undefined
    if (status === 'cancelled') return { cancel: { liveSessionId, source: 'gladia-client-cancel' } }
    // The session ends at the final result, or else when the socket closed, or else now. A
    // duration of zero or null gives no report.
    const sessionDurationSeconds = secondsBetween(wsOpenedAt, finalAt ?? wsClosedAt ?? this.now())
    if (!sessionDurationSeconds) return undefined
    return {
      finish: {
        ...this.identity,
        sessionDurationSeconds,
        audioDurationSeconds: secondsBetween(firstAudioChunkAt, audioEndAt),
        wordCount: countWords(this.text()),
        source: 'gladia-local-timestamps',
      },
    }
  }

  /**
   * Shared by the reservation and the finish report, so that both name the same session, model and
   * region.
   */
  private get identity() {
    const { liveSessionId, gladiaRegion: region } = this.metrics
    return { liveSessionId, provider: 'gladia', model: GLADIA_MODEL, region }
  }
}
