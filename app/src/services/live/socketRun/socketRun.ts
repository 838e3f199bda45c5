/**
 * One recording streamed to a speech service over a WebSocket. This class owns what all services share: the socket, the held
 * audio, the time limits and the usage reservation. The first outcome settles the run; later ones are ignored. A subclass
 * adds the service's protocol.
 */

import { createError } from '../../../shared/errors'
import type {
  LiveAudioEndContext,
  LiveMetrics,
  LivePcmChunk,
  LiveProviderId,
  LiveResult,
  LiveRun,
  LiveSessionOptions,
} from '../../../shared/liveTranscription'
import { countWords } from '../../../shared/text/phrases'
import { startClock } from '../../../utils/startClock'
import type { RunIdentity } from '../../cloud/cloudRunLiveUsage'
import { audioIncomplete } from '../liveConnectGuard'
import { createSessionId, redactToken } from '../liveSessionUtils'
import { createLiveAudioFeed } from './liveAudioFeed'
import { createLiveUsage, type UsageReport } from './liveUsage'
import { createRunReporter } from './runReporter'

const SESSION_TIMEOUT_MS = 600_000
const RESULT_TIMEOUT_AFTER_STOP_MS = 12_000
/** Shorter than a word. The click of the key that stops the recording can last this long. */
const MOST_UNRECOGNISED_SPEECH_SECONDS = 0.2

export interface SocketService {
  provider: LiveProviderId
  /** The prefix of this run's error codes: "deepgram-live" gives "deepgram-live-cancelled". */
  codePrefix: string
  /** The service's name in error messages. */
  name: string
  logTag: string
  socketError: string
  socketClosed(closeCode: number): string
  /** Tells the service that no more audio follows. */
  endFrame: LivePcmChunk | string
  /** How much audio may wait for the service; six seconds by default. */
  maxHeldBytes?: number
}

export interface SocketAddress {
  url: string
  protocols?: string[]
}

export interface SocketMetrics extends LiveMetrics {
  sessionStartedAt: number
  wsOpenedAt: number | null
  wsClosedAt: number | null
  liveSessionId: string | null
  tailMs: number | null
  tailReason: string | null
}

export interface RunEnding {
  status: 'success' | 'cancelled' | 'timeout' | 'error'
  error?: Error & { code?: string; closeCode?: number }
}

export type ResultDetails = Omit<LiveResult, 'text' | 'metrics'>

export abstract class SocketRun<OwnMetrics extends object = object> implements LiveRun {
  readonly runId: string
  protected readonly metrics: SocketMetrics & OwnMetrics
  protected readonly feed: ReturnType<typeof createLiveAudioFeed>
  /** For the metrics, from which the usage is billed. */
  protected readonly now = startClock()
  protected readonly report: ReturnType<typeof createRunReporter>
  private readonly usage: ReturnType<typeof createLiveUsage>
  protected messagesReceived = 0

  private socket?: WebSocket
  private ending?: RunEnding
  private readonly timers = new Set<ReturnType<typeof setTimeout>>()
  private stopPendingResolve = () => {}
  private readonly result: Promise<LiveResult>
  private settleResult = { resolve: (_: LiveResult) => {}, reject: (_: Error) => {} }

  constructor(
    protected readonly service: SocketService,
    protected readonly options: LiveSessionOptions,
    ownMetrics: OwnMetrics,
  ) {
    this.runId = options.runId ?? createSessionId()
    this.metrics = { ...createMetrics(this.runId, this.now()), ...ownMetrics }
    this.feed = createLiveAudioFeed(service.endFrame, service.maxHeldBytes)
    this.report = createRunReporter(service, this.runId, options)
    this.usage = createLiveUsage(this.report)
    this.result = new Promise((resolve, reject) => {
      this.settleResult = { resolve, reject }
    })
    this.after(SESSION_TIMEOUT_MS, () =>
      this.fail(this.error('session-timeout', `${service.name} live session timed out.`), 'timeout'),
    )
    // The subclass's fields exist only after this constructor has returned.
    void Promise.resolve().then(() => this.open())
  }

  /** Obtains the run's credentials and records their ledger id in the metrics. */
  protected abstract connect(): Promise<SocketAddress>
  protected abstract onOpen(): void
  protected abstract onMessage(message: object): void
  protected abstract onAudioEnd(): void
  /** Called if the service has not finished twelve seconds after the end of the audio. */
  protected abstract onResultTimeout(): void
  /** The transcript so far. */
  protected abstract text(): string
  /** How far into the audio the transcript reaches. Zero if the service does not say. */
  protected recognisedSeconds(): number {
    return 0
  }
  /** Called once, when the run resolves. */
  protected abstract conclude(text: string): ResultDetails
  /** What to report to the ledger for this outcome, if anything. */
  protected abstract usageReport(ending: RunEnding): UsageReport | undefined

  get isSettled(): boolean {
    return this.ending !== undefined
  }

  protected get hasAudioEnded(): boolean {
    return this.metrics.audioEndAt !== null
  }

  awaitResult(): Promise<LiveResult> {
    return this.result
  }

  pushChunk(chunk: LivePcmChunk): void {
    if (this.hasAudioEnded || this.isSettled) return
    this.metrics.firstAudioChunkAt ??= this.now()
    const droppedBytes = this.feed.push(chunk)
    if (droppedBytes > 0) this.report.warn('replay buffer limit reached; oldest PCM dropped', { droppedBytes })
  }

  signalAudioEnd({ stopTapAt, tailMs, tailReason }: LiveAudioEndContext = {}): void {
    if (this.hasAudioEnded || this.isSettled) return
    const now = this.now()
    this.metrics.audioEndAt = now
    this.metrics.stopTapAt = Number.isFinite(stopTapAt) ? Number(stopTapAt) : now
    this.metrics.tailMs = Number.isFinite(tailMs) ? Number(tailMs) : null
    this.metrics.tailReason = tailReason ?? null
    this.after(RESULT_TIMEOUT_AFTER_STOP_MS, () => this.onResultTimeout())
    this.onAudioEnd()
  }

  cancel(): void {
    this.fail(this.error('cancelled', `${this.service.name} live transcription cancelled.`), 'cancelled')
  }

  private async open(): Promise<void> {
    const { WebSocketClass = WebSocket } = this.options
    try {
      const { url, protocols = [] } = await this.connect()
      if (this.ending) {
        // The credentials came too late, but their ledger entry may still have to be released.
        this.reportUsage(this.ending)
        return
      }
      this.report.log('opening websocket', { url: redactToken(url) })
      this.socket = this.listenTo(new WebSocketClass(url, protocols))
    } catch (error) {
      const unnamed = () => this.error('init-error', `Unable to start ${this.service.name} live transcription.`)
      this.fail(error instanceof Error ? error : unnamed())
    }
  }

  private listenTo(socket: WebSocket): WebSocket {
    socket.onopen = () => {
      this.metrics.wsOpenedAt = this.now()
      this.report.log('websocket open')
      this.onOpen()
    }
    socket.onmessage = ({ data }) => this.receive(data)
    socket.onerror = () => this.fail(this.error('socket-error', this.service.socketError))
    socket.onclose = ({ code }) => {
      this.metrics.wsClosedAt = this.now()
      this.report.log('websocket closed', { code })
      this.onClose(code)
    }
    return socket
  }

  private receive(data: unknown): void {
    if (!this.readsMessages) return
    this.messagesReceived++
    const message = readObject(data)
    // A frame can hold dictated text, so only its length is logged.
    if (!message) this.report.warn('non-json message', { length: String(data).length })
    else this.onMessage(message)
  }

  protected get readsMessages(): boolean {
    return !this.isSettled
  }

  protected onClose(closeCode: number): void {
    if (this.hasAudioEnded) this.endUnfinished('socket_closed_after_audio_end')
    else this.failAsClosed(closeCode)
  }

  /** Reports the usage and closes the socket, right after the result was settled. */
  protected release(ending: RunEnding): void {
    this.reportUsage(ending)
    this.closeSocket()
  }

  /** Sends a control message, if the socket is open. */
  protected send(message: object): void {
    if (this.isSocketOpen) this.socket?.send(JSON.stringify(message))
  }

  /** Sends the held audio, and later audio as it comes. */
  protected startStreaming(): void {
    if (this.socket) this.feed.connect(this.socket)
  }

  protected get isSocketOpen(): boolean {
    return this.socket !== undefined && this.socket.readyState === this.socket.OPEN
  }

  /** Also ends a connection attempt: until it fails, the browser opens no other socket to the same address. */
  protected closeSocket(): void {
    this.socket?.close()
  }

  /** Not awaited, so that audio is not delayed. */
  protected reserveUsage(identity: RunIdentity): void {
    this.usage.reserve(identity, () =>
      this.fail(this.error('usage-reservation-failed', 'Unable to reserve live usage.'), 'cancelled'),
    )
  }

  protected reportUsage(ending: RunEnding): void {
    const report = this.metrics.liveSessionId ? this.usageReport(ending) : undefined
    if (report) this.usage.settle(report)
  }

  /** Settling clears every pending timer. Returns a function that clears this one. */
  protected after(delayMs: number, action: () => void): () => void {
    const clock = this.options.timerApi ?? globalThis
    const timer = clock.setTimeout(() => {
      this.timers.delete(timer)
      action()
    }, delayMs)
    this.timers.add(timer)
    return () => {
      this.timers.delete(timer)
      clock.clearTimeout(timer)
    }
  }

  /** Replaces an earlier call: the newest event decides how long the run still waits. */
  protected resolveAfter(delayMs: number, resolveSource: string): void {
    this.stopPendingResolve()
    this.stopPendingResolve = this.after(delayMs, () => this.resolve(resolveSource))
  }

  protected resolve(resolveSource: string): void {
    if (this.isSettled) return
    const { metrics } = this
    const text = this.text()
    metrics.finalAt = this.now()
    metrics.resolveSource = resolveSource
    this.report.log('resolving live result', this.resolution(text))
    const result = { text, metrics, ...this.conclude(text) }
    this.settle({ status: 'success' })
    this.settleResult.resolve(result)
  }

  /**
   * Ends a run whose service has not said that it finished. Its text is complete only if no speech follows the part that was
   * recognised.
   */
  protected endUnfinished(resolveSource: string): void {
    const isComplete = this.feed.speechSecondsAfter(this.recognisedSeconds()) <= MOST_UNRECOGNISED_SPEECH_SECONDS
    if (isComplete) this.resolve(resolveSource)
    else this.fail(audioIncomplete())
  }

  protected fail(error: Error, status: RunEnding['status'] = 'error'): void {
    if (this.isSettled) return
    this.settle({ status, error })
    this.settleResult.reject(error)
  }

  protected failAsClosed(closeCode: number): void {
    this.fail(this.error('socket-closed', this.service.socketClosed(closeCode), { closeCode }))
  }

  private settle(ending: RunEnding): void {
    this.ending = ending
    for (const timer of this.timers) (this.options.timerApi ?? globalThis).clearTimeout(timer)
    this.timers.clear()
    this.release(ending)
  }

  protected error(kind: string, message: string, fields?: object) {
    return createError(`${this.service.codePrefix}-${kind}`, message, fields)
  }

  protected get msSinceStop(): number | null {
    return this.metrics.stopTapAt === null ? null : this.now() - this.metrics.stopTapAt
  }

  /** The payload of the timing event for a result. */
  protected resolution(text: string) {
    const { resolveSource } = this.metrics
    return { resolveSource, sttAfterStopMs: this.msSinceStop, textLength: text.length, words: countWords(text) }
  }
}

const createMetrics = (sessionId: string, sessionStartedAt: number): SocketMetrics => ({
  sessionId,
  sessionStartedAt,
  firstAudioChunkAt: null,
  firstPartialAt: null,
  audioEndAt: null,
  stopTapAt: null,
  tailMs: null,
  tailReason: null,
  finalAt: null,
  wsOpenedAt: null,
  wsClosedAt: null,
  resolveSource: null,
  liveSessionId: null,
})

function readObject(data: unknown): object | undefined {
  try {
    const value: unknown = JSON.parse(String(data) || '{}')
    return typeof value === 'object' && value !== null ? value : undefined
  } catch {
    return undefined
  }
}
