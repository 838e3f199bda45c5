/**
 * The protocol of the managed cloud's relay for Amazon Transcribe and Gemini: start, ready, audio, finalize, the
 * remaining transcripts, completed. Only final results make up the text.
 */

import { createError } from '../../../shared/errors'
import type { LiveSessionOptions } from '../../../shared/liveTranscription'
import { countWords } from '../../../shared/text/phrases'
import type { RunIdentity } from '../../cloud/cloudRunLiveUsage'
import { pcmDurationSeconds } from '../socketRun/finalAudioCoverage'
import { secondsBetween, type UsageReport } from '../socketRun/liveUsage'
import { joinTexts, trimmedText } from '../socketRun/messageFields'
import { type RunEnding, SocketRun, type SocketService } from '../socketRun/socketRun'

/**
 * Floor for the reported session length: a socket that was open for 0.04 s is recorded as 0.1 s.
 */
const MIN_SESSION_SECONDS = 0.1

export interface RelayMessage {
  type?: string
  region?: string
  model?: string
  relayTiming?: { completionReason?: string; completionGraceMs?: number; audioEndToLastFinalMs?: number }
  resultId?: string
  text?: string
  isFinal?: boolean
  languageCode?: string
  afterAudioEndMs?: number
  code?: string
  message?: string
}

export interface RelaySession {
  token: string
  websocketUrl: string
  liveSessionId: string
}

const describeRelay = (provider: 'aws' | 'gemini', name: string): SocketService => ({
  provider,
  codePrefix: `${provider}-live`,
  name,
  logTag: `[${provider.toUpperCase()}-LIVE renderer]`,
  socketError: `${name} relay connection failed.`,
  socketClosed: (closeCode) => `${name} relay closed (${closeCode || 0}).`,
  endFrame: JSON.stringify({ type: 'finalize' }),
})

export abstract class RelayRun<OwnMetrics extends object> extends SocketRun<OwnMetrics> {
  /** By result id. A later final result with the same id replaces the text in place. */
  private readonly finalSegments = new Map<string, string>()

  constructor(provider: 'aws' | 'gemini', name: string, options: LiveSessionOptions, ownMetrics: OwnMetrics) {
    super(describeRelay(provider, name), options, ownMetrics)
  }

  protected abstract createSession(): Promise<RelaySession>
  /** The fields of the start message. */
  protected abstract configuration(): object
  protected abstract billedAs(): Pick<RunIdentity, 'model' | 'region'>
  /** Called before the held audio is sent. */
  protected abstract onReady(message: RelayMessage): void
  /** Called for each transcript that has a text. */
  protected abstract onText(message: RelayMessage, text: string): void

  protected async connect() {
    const { token, websocketUrl, liveSessionId } = await this.createSession()
    // Stored before the socket exists, because the base class reports usage only for a run that
    // has this id.
    this.metrics.liveSessionId = liveSessionId
    // The token travels as a second subprotocol, since a browser's WebSocket constructor takes no
    // request headers.
    return { url: websocketUrl, protocols: [`vudedir-${this.service.provider}`, token] }
  }

  protected onOpen(): void {
    this.send({ type: 'start', ...this.configuration() })
    this.report.socketOpened()
  }

  protected onMessage(message: RelayMessage): void {
    const { codePrefix, name } = this.service
    if (message.type === 'ready') {
      // `onReady` comes first so that a subclass can take values from the message before
      // `billedAs` is read for the reservation. The reservation is not awaited: held audio goes
      // out at once, and a refusal fails the run later.
      this.onReady(message)
      this.reserveUsage(this.identity)
      this.startStreaming()
    } else if (message.type === 'transcript') this.onTranscript(message)
    else if (message.type === 'completed') this.onCompleted(message)
    else if (message.type === 'error') {
      this.fail(createError(message.code || `${codePrefix}-stream-error`, message.message || `${name} failed.`))
    }
  }

  private onTranscript(message: RelayMessage): void {
    const text = trimmedText(message.text)
    if (!text) return
    // A missing `isFinal` counts as provisional, so such a text is reported but never stored.
    const isFinal = message.isFinal === true
    this.metrics.firstPartialAt ??= this.now()
    this.report.textArrived(`${this.service.provider}-transcribe-text`, isFinal)
    this.report.speechState(!isFinal)
    this.onText(message, text)
    if (!isFinal) return
    // Without an id the key comes from the map's size: after three stored segments the next is
    // `segment-3`. Entries are never removed, so these keys keep growing and arrival order is
    // kept.
    this.finalSegments.set(message.resultId || `segment-${this.finalSegments.size}`, text)
    this.report.turnFinalized()
  }

  protected onCompleted(_message: RelayMessage): void {
    this.resolve(`${this.service.provider}_stream_completed`)
  }

  protected onAudioEnd(): void {
    // Before `ready` the feed queues the end frame behind the held audio, so `finalize` cannot
    // overtake it.
    this.feed.end()
  }

  protected onResultTimeout(): void {
    // Unless a subclass overrides `recognisedSeconds`, it is 0 and all loud audio counts as
    // unrecognised. More than 0.2 s of it then fails the run, even if final results have arrived.
    this.endUnfinished('safety_timeout')
  }

  protected text(): string {
    return joinTexts(this.finalSegments.values())
  }

  protected conclude(text: string) {
    const { provider } = this.service
    const count = this.finalSegments.size
    this.report.timing(`${provider.toUpperCase()}_TRANSCRIBE_RESOLVED`, this.resolution(text))
    return {
      languageCode: null as string | null,
      languageConfidence: null,
      liveMetadata: { provider, turnCount: count, utteranceBoundaryCount: count },
    }
  }

  /** Only a cancel releases the reservation: a failed session is recorded like a finished one. */
  protected usageReport({ status }: RunEnding): UsageReport | undefined {
    const { liveSessionId, wsOpenedAt, finalAt, wsClosedAt } = this.metrics
    const { provider } = this.service
    // `finalAt` is set only when the run resolves. A failed run falls back to the close time, or
    // to the present if the socket is still open, as usage is reported before closing. Opened at
    // 1000 ms and resolved at 4500 ms gives 3.5.
    const seconds = secondsBetween(wsOpenedAt, finalAt ?? wsClosedAt ?? this.now())
    // The socket never opened, so `ready` cannot have arrived and this class has reserved nothing
    // to settle, even on a cancel.
    if (seconds === null) return undefined
    if (status === 'cancelled') return { cancel: { liveSessionId, source: `${provider}-client-cancel` } }
    return {
      finish: {
        ...this.identity,
        sessionDurationSeconds: Math.max(seconds, MIN_SESSION_SECONDS),
        audioDurationSeconds: pcmDurationSeconds(this.feed.keptBytes()) ?? 0,
        wordCount: countWords(this.text()),
        source: `${provider}-relay-local-timestamps`,
      },
    }
  }

  private get identity(): RunIdentity {
    return { liveSessionId: this.metrics.liveSessionId, provider: this.service.provider, ...this.billedAs() }
  }
}
