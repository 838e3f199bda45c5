/** AssemblyAI's streaming protocol, version 3. */
import type { LiveSessionOptions } from '../../../shared/liveTranscription'
import { countWords } from '../../../shared/text/phrases'
import { getLiveSttGlossaryTerms } from '../../settings/glossarySettings'
import { getLanguageHints } from '../../settings/languageSettings'
import { secondsBetween, type UsageReport } from '../socketRun/liveUsage'
import { textOrNull } from '../socketRun/messageFields'
import { type RunEnding, SocketRun, type SocketService } from '../socketRun/socketRun'
import { buildLiveMetadata, logSessionDiagnostics } from './assemblyAiSessionDiagnostics'
import {
  ASSEMBLY_AI_LIVE_MODELS,
  buildWebSocketUrl,
  createTemporaryToken,
  getAssemblyAiLiveModelForLanguageHints,
} from './assemblyAiSessionUtils'
import { createAssemblyAiTranscript, lenientNumber, type TurnMessage } from './assemblyAiTranscript'

/**
 * Time between the end of the audio and the end of the feed.
 */
const TERMINATE_TAIL_MS = 120
/**
 * Once the feed has ended, a run that has text waits this long for a better ending. Texts of up to
 * ten words get the longer time below.
 */
const FINAL_TURN_GRACE_MS = 2000
const SHORT_FINAL_TURN_GRACE_MS = 2500
const SHORT_FINAL_TURN_MAX_WORDS = 10
const SHORT_POST_STOP_PARTIAL_RESOLVE_MS = 120
/**
 * Leaves room for a further turn after one that was finalized past the end of the audio.
 */
const POST_AUDIO_END_DEBOUNCE_MS = 300
const TERMINATION_WAIT_TIMEOUT_MS = 700

const ASSEMBLY_AI: SocketService = {
  provider: 'assemblyai',
  codePrefix: 'assemblyai-live',
  name: 'AssemblyAI',
  logTag: '[AA-LIVE renderer]',
  socketError: 'AssemblyAI websocket connection failed.',
  socketClosed: () => 'AssemblyAI websocket closed before completion.',
  endFrame: JSON.stringify({ type: 'Terminate' }),
}

interface AssemblyAiMessage extends TurnMessage {
  type?: string
  id?: string
  session_duration_seconds?: unknown
  audio_duration_seconds?: unknown
}

interface AssemblyAiMetrics {
  terminateSentAt: number | null
  assemblyAiSessionId: string | null
  speechModel: string
}

const isShort = (text: string) => countWords(text) <= SHORT_FINAL_TURN_MAX_WORDS

/**
 * Zero, negative and unreadable values become null, so that a fallback after ?? takes over.
 */
const positiveSeconds = (value: unknown) => {
  const seconds = lenientNumber(value)
  return seconds !== null && seconds > 0 ? seconds : null
}

/**
 * One live session from token to usage report. Turns collect in the transcript while audio
 * streams, and only after the audio has ended can they finish the run: through a final turn, a
 * short partial that stands, the Termination message or a timer running out. Success may then hold
 * the socket open a little longer, because the Termination message carries the billed duration.
 */
export class AssemblyAiRun extends SocketRun<AssemblyAiMetrics> {
  private readonly transcript = createAssemblyAiTranscript()
  /**
   * Stays true once set, so later partials neither restart the timer nor add another.
   */
  private hasShortPartialTimer = false
  /** The billed duration, from the Termination message. */
  private billedSeconds: number | null = null
  private audioSeconds: number | null = null
  /** Set while a resolved run keeps its socket open for the Termination message. */
  private finishRelease?: () => void

  /**
   * The speech model is a starting value, which connect replaces with the one it picks from the
   * language hints.
   */
  constructor(options: LiveSessionOptions = {}) {
    super(ASSEMBLY_AI, options, {
      terminateSentAt: null,
      assemblyAiSessionId: null,
      speechModel: ASSEMBLY_AI_LIVE_MODELS.WHISPER_RT,
    })
  }

  protected async connect() {
    // The token request also yields the session id under which usage is later reserved, finished
    // or cancelled.
    const { token, liveSessionId } = await createTemporaryToken()
    const model = getAssemblyAiLiveModelForLanguageHints(getLanguageHints())
    Object.assign(this.metrics, { liveSessionId, speechModel: model.speechModel })
    this.report.log('speech model routing', { ...model })
    return { url: buildWebSocketUrl(token, model, getLiveSttGlossaryTerms()) }
  }

  protected onOpen(): void {
    console.log('%c▶  VUDEDIR SESSION START', 'font-weight: bold')
    this.startStreaming()
  }

  /**
   * Without the second condition a resolved run would never see the Termination message it is
   * waiting for.
   */
  protected override get readsMessages(): boolean {
    return !this.isSettled || this.finishRelease !== undefined
  }

  protected onMessage(message: AssemblyAiMessage): void {
    // Tested before isSettled, because this message still matters to a run that has already
    // resolved.
    if (message.type === 'Termination') this.onTermination(message)
    else if (this.isSettled) return
    else if (message.type === 'Begin') this.onBegin(message)
    else if (message.type === 'Turn') this.onTurn(message)
    else this.report.log('message', { type: message.type })
  }

  private onBegin({ id }: AssemblyAiMessage): void {
    const assemblyAiSessionId = textOrNull(id)
    this.metrics.assemblyAiSessionId = assemblyAiSessionId
    this.report.log('begin received', { assemblyAiSessionId })
    this.reserveUsage({ liveSessionId: this.metrics.liveSessionId, assemblyAiSessionId })
  }

  private onTurn(message: TurnMessage): void {
    const { event, verdict } = this.transcript.add(message)
    // A dropped turn counts neither as the first partial nor towards ending the run.
    if (verdict.drop) {
      const { reasons, artifactScore } = verdict
      this.report.log('artifact dropped', { textLength: event.normalizedText.length, reasons, artifactScore })
      return
    }
    this.metrics.firstPartialAt ??= this.now()
    this.report.textArrived('assemblyai-text', event.endOfTurn)
    if (event.endOfTurn) this.report.turnFinalized()
    if (!this.hasAudioEnded) return

    if (event.endOfTurn) this.resolveAfter(POST_AUDIO_END_DEBOUNCE_MS, 'final_turn_after_stop')
    else if (isShort(verdict.text) && !this.hasShortPartialTimer) {
      this.hasShortPartialTimer = true
      this.after(SHORT_POST_STOP_PARTIAL_RESOLVE_MS, () => {
        // Measured again on the whole text, which may have passed ten words in the meantime. The
        // run then waits for a final turn or the grace time.
        if (isShort(this.text())) this.resolve('short_post_stop_partial')
      })
    }
  }

  private onTermination({ id, session_duration_seconds, audio_duration_seconds }: AssemblyAiMessage): void {
    this.billedSeconds = positiveSeconds(session_duration_seconds) ?? this.billedSeconds
    this.audioSeconds = positiveSeconds(audio_duration_seconds) ?? this.audioSeconds
    this.metrics.assemblyAiSessionId ??= textOrNull(id)
    this.report.log('termination received', { billedSeconds: this.billedSeconds, audioSeconds: this.audioSeconds })
    // The durations are stored above before this call, because the usage report it lets through
    // reads them.
    this.finishRelease?.()
    if (this.hasAudioEnded && this.text()) this.resolve('termination')
  }

  protected onAudioEnd(): void {
    this.after(TERMINATE_TAIL_MS, () => {
      this.metrics.terminateSentAt = this.now()
      this.feed.end()
      const text = this.text()
      // With no text yet there is nothing to end with, so no grace timer starts and the run stays
      // open for a late turn or the result timeout.
      if (!text) return
      const graceMs = isShort(text) ? SHORT_FINAL_TURN_GRACE_MS : FINAL_TURN_GRACE_MS
      this.after(graceMs, () => this.endUnfinished('final_turn_grace_elapsed'))
    })
  }

  protected onResultTimeout(): void {
    this.report.warn('final result timeout after stop', { hasText: this.text() !== '' })
    this.closeSocket()
    this.endUnfinished('terminate_grace_elapsed')
  }

  protected override onClose(closeCode: number): void {
    // A closed socket brings no more messages, so waiting for the billed duration ends here.
    this.finishRelease?.()
    super.onClose(closeCode)
  }

  protected text(): string {
    return this.transcript.text()
  }

  protected override recognisedSeconds(): number {
    return this.transcript.lastWordEndMs() / 1000
  }

  protected conclude() {
    logSessionDiagnostics(this.metrics, this.transcript)
    return { ...this.transcript.language(), liveMetadata: buildLiveMetadata(this.transcript) }
  }

  /** The text is delivered at once, but the usage report waits briefly for the duration that AssemblyAI bills. */
  protected override release(ending: RunEnding): void {
    // Waiting makes sense only for a success whose billed duration is unknown and can still
    // arrive.
    if (ending.status !== 'success' || this.billedSeconds !== null || !this.isSocketOpen) {
      super.release(ending)
      return
    }
    const stopWaiting = this.after(TERMINATION_WAIT_TIMEOUT_MS, () => {
      // Without a billed figure, this moment counts as the end of the session when the duration is
      // measured.
      this.metrics.wsClosedAt = this.now()
      this.finishRelease?.()
    })
    this.finishRelease = () => {
      // Cleared first, so that a Termination message followed by the closing of the socket
      // releases the run once. It also stops the reading of messages.
      this.finishRelease = undefined
      stopWaiting()
      super.release(ending)
    }
  }

  /** Only a cancel releases the reservation: a failed session is recorded like a finished one. */
  protected usageReport({ status }: RunEnding): UsageReport | undefined {
    const { liveSessionId, assemblyAiSessionId, speechModel, wsOpenedAt, wsClosedAt, finalAt } = this.metrics
    // A socket that never opened leaves nothing to report, not even a cancel.
    if (wsOpenedAt === null) return undefined
    if (status === 'cancelled') return { cancel: { liveSessionId, source: 'assemblyai-client-cancel' } }
    // The billed figure wins. Otherwise the time runs from opening to closing, or to the final
    // result, or to now. The report rounds to milliseconds: 12.34567 becomes 12.346.
    const seconds = this.billedSeconds ?? secondsBetween(wsOpenedAt, wsClosedAt ?? finalAt ?? this.now())
    if (!seconds) return undefined
    const measuredBy = wsClosedAt === null ? 'local-timestamps' : 'websocket-close-time'
    return {
      finish: {
        liveSessionId,
        assemblyAiSessionId,
        model: speechModel,
        sessionDurationSeconds: Math.round(seconds * 1000) / 1000,
        audioDurationSeconds: this.audioSeconds,
        wordCount: countWords(this.text()),
        source: this.billedSeconds === null ? measuredBy : 'assemblyai-termination',
      },
    }
  }
}
