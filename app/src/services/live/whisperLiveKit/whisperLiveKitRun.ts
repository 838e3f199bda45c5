/** The protocol of a self-hosted WhisperLiveKit server. Neither the managed cloud nor its ledger takes part. */
import type { LiveSessionOptions } from '../../../shared/liveTranscription'
import { pcmDurationSeconds } from '../socketRun/finalAudioCoverage'
import { joinTexts, numberOrNull, trimmedText } from '../socketRun/messageFields'
import { SocketRun, type SocketService } from '../socketRun/socketRun'
import { getWhisperLiveKitEndpoint, getWhisperLiveKitGatewayToken } from './whisperLiveKitSettings'

/**
 * How far the last line may end before the audio does and still count as covering it.
 */
const FINAL_AUDIO_COVERAGE_TOLERANCE_SECONDS = 1
/**
 * The most unprocessed audio the server may report for a run to end before "ready_to_stop".
 */
const MAX_FAST_FINAL_BACKLOG_SECONDS = 0.1

const WHISPER_LIVE_KIT: SocketService = {
  provider: 'whisperlivekit',
  codePrefix: 'wlk-live',
  name: 'WhisperLiveKit',
  logTag: '[WLK-LIVE renderer]',
  socketError: 'WhisperLiveKit websocket connection failed.',
  socketClosed: () => 'WhisperLiveKit websocket closed before completion.',
  endFrame: new ArrayBuffer(0),
  maxHeldBytes: Number.POSITIVE_INFINITY,
}

interface Line {
  text?: string
  /** Seconds, or a clock time such as "0:01:05". */
  end?: number | string
  detected_language?: string
}

/**
 * Fields may be absent. Missing lines or buffer text leave the stored values alone, but a missing
 * remaining time counts as 0.
 */
interface Update {
  type?: string
  lines?: Line[]
  buffer_transcription?: string
  remaining_time_transcription?: number
}

/**
 * Each part multiplies the total so far by 60: "0:01:05" goes 0, 1, 65. A plain number has a
 * single part and passes through, and a missing time gives 0.
 */
const parseTimestampSeconds = (time: Line['end'] = '') =>
  numberOrNull(
    String(time)
      .split(':')
      .reduce((total, part) => total * 60 + Number(part), 0),
  )

/**
 * Keeps the latest state the server has sent rather than adding up pieces. After the audio ends,
 * the run resolves on "ready_to_stop" or earlier, as soon as an update shows that the text reaches
 * the end of the recording.
 */
export class WhisperLiveKitRun extends SocketRun<{ maxRemainingTimeTranscription: number }> {
  /**
   * Replaced as a whole by each update that carries lines, so the server can still revise earlier
   * ones.
   */
  private lines: Line[] = []
  /** The words that are not part of a line yet. */
  private bufferText = ''
  /**
   * The text last reported, so that an update which changes nothing is not announced again.
   */
  private reportedText = ''
  private languageCode: string | null = null
  /**
   * Infinite until an update supplies a usable value, so that an unknown backlog cannot pass for
   * an empty one in `coversAudioTail`.
   */
  private backlogSeconds = Number.POSITIVE_INFINITY

  constructor(options: LiveSessionOptions = {}) {
    super(WHISPER_LIVE_KIT, options, { maxRemainingTimeTranscription: 0 })
  }

  /** This provider has no code for a cancel: the run ends as if the server had closed the socket. */
  override cancel(): void {
    // 1000 is the WebSocket code for a normal closure.
    this.onClose(1000)
  }

  protected async connect() {
    const token = await getWhisperLiveKitGatewayToken()
    if (!token) throw this.error('token-missing', 'WhisperLiveKit gateway token is missing.')
    const url = new URL(getWhisperLiveKitEndpoint())
    // `set` encodes the value and replaces a parameter of the same name that the configured
    // endpoint may already have.
    url.searchParams.set('token', token)
    url.searchParams.set('mode', 'full')
    const language = trimmedText(this.options.language).toLowerCase()
    // Without a specific language the parameter is left out. The comparison is in lower case, so
    // "Auto" is left out as well.
    if (!['', 'auto', 'original'].includes(language)) url.searchParams.set('language', language)
    return { url: url.href }
  }

  protected onOpen(): void {
    // No configuration message is needed first: mode and language are already in the URL.
    this.startStreaming()
  }

  protected onMessage(message: Update): void {
    // Messages without a type are treated as updates too; only "config" is ignored.
    if (message.type === 'ready_to_stop') this.resolve('ready_to_stop')
    else if (message.type !== 'config') this.onUpdate(message)
  }

  private onUpdate({ lines, buffer_transcription, remaining_time_transcription }: Update): void {
    const { metrics } = this
    // Empty entries are dropped because the methods below read fields of each line without a
    // check.
    if (Array.isArray(lines)) this.lines = lines.filter(Boolean)
    // An empty string clears the buffer, which `coversAudioTail` depends on; an absent field does
    // not.
    if (typeof buffer_transcription === 'string') this.bufferText = buffer_transcription.trim()
    // Takes the first line that names a language and otherwise keeps the one found earlier.
    this.languageCode = this.lines.find((line) => line.detected_language)?.detected_language ?? this.languageCode
    const backlog = numberOrNull(Number(remaining_time_transcription ?? 0))
    if (backlog !== null) {
      this.backlogSeconds = backlog
      metrics.maxRemainingTimeTranscription = Math.max(metrics.maxRemainingTimeTranscription, backlog)
    }
    const text = this.text()
    if (text && text !== this.reportedText) {
      metrics.firstPartialAt ??= this.now()
      this.reportedText = text
      this.report.textArrived('whisperlivekit-text', false)
    }
    // Checked last, once lines, buffer and backlog all reflect this update.
    if (this.hasAudioEnded && this.coversAudioTail()) this.resolve('final_result_covering_audio_tail')
  }

  /**
   * Requires an empty buffer, a backlog of at most 0.1 seconds and a last line close to the end.
   * For 10 seconds of audio, text ending at 9.2 is enough (0.8 missing) and text ending at 8.5 is
   * not. `textEnd > 0` keeps a recording shorter than the tolerance from passing before any line
   * has a time.
   */
  private coversAudioTail(): boolean {
    if (this.bufferText || this.backlogSeconds > MAX_FAST_FINAL_BACKLOG_SECONDS) return false
    const textEnd = this.recognisedSeconds()
    const audioEnd = pcmDurationSeconds(this.feed.keptBytes()) ?? 0
    return textEnd > 0 && audioEnd - textEnd <= FINAL_AUDIO_COVERAGE_TOLERANCE_SECONDS
  }

  protected onAudioEnd(): void {
    this.feed.end()
  }

  protected onResultTimeout(): void {
    if (this.text()) this.endUnfinished('timeout_with_text')
    else if (this.isSocketOpen) this.endUnfinished('socket_closed_after_audio_end')
    else this.fail(this.error('socket-error', this.service.socketError))
  }

  protected text(): string {
    // The buffer goes last because it holds the newest words.
    return joinTexts([...this.lines.map(({ text }) => trimmedText(text)), this.bufferText])
  }

  protected override recognisedSeconds(): number {
    // The leading 0 covers an empty list, for which `Math.max` would return negative infinity.
    // Unreadable times count as 0.
    return Math.max(0, ...this.lines.map(({ end }) => parseTimestampSeconds(end) ?? 0))
  }

  protected conclude() {
    return { languageCode: this.languageCode, languageConfidence: null }
  }

  protected usageReport(): undefined {
    return undefined
  }
}
