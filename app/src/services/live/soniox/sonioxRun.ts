/**
 * One recording on its way through Soniox's live service, with a key, a socket and a ledger entry of its own. Whatever ends it
 * first settles it; all that comes later is ignored.
 */
import { createError, readError } from '../../../shared/errors'
import type {
  LiveAudioEndContext,
  LivePcmChunk,
  LiveResult,
  LiveRun,
  LiveSessionOptions,
} from '../../../shared/liveTranscription'
import { countWords } from '../../../shared/text/phrases'
import {
  cancelLiveTranscriptionUsage,
  recordLiveTranscriptionUsage,
  startLiveTranscriptionUsage,
} from '../../cloud/supabaseCloud'
import { getLiveSttGlossaryTerms } from '../../settings/glossarySettings'
import { getLanguageHints } from '../../settings/languageSettings'
import { createLiveAudioFeed } from '../liveAudioFeed'
import { createSessionId, redactToken } from '../liveSessionUtils'
import {
  createSonioxConfiguration,
  normalizeSonioxGlossaryTerms,
  SONIOX_MODEL,
  sonioxSubprotocols,
} from './sonioxConfiguration'
import { normalizeSonioxLanguageHints } from './sonioxLanguageSupport'
import { createSonioxMetrics, createSonioxReports, type SonioxMetrics } from './sonioxReports'
import { buildSonioxLiveMetadata, createSonioxTranscript, parseSonioxResponse } from './sonioxResponses'
import { createSonioxTemporaryToken } from './sonioxTokenManager'

const SESSION_TIMEOUT_MS = 600_000
const RESULT_TIMEOUT_AFTER_STOP_MS = 12_000

const CANCELLED = ['soniox-live-cancelled', 'Soniox live transcription cancelled.'] as const

type Status = 'success' | 'cancelled' | 'error'

export class SonioxRun implements LiveRun {
  readonly runId: string
  private readonly metrics: SonioxMetrics
  private readonly reports: ReturnType<typeof createSonioxReports>
  private readonly languageHints: string[]
  private readonly glossaryTerms: string[]
  private readonly feed = createLiveAudioFeed('')
  private readonly transcript = createSonioxTranscript()
  private messagesReceived = 0

  private socket?: WebSocket
  private readonly timers: Pick<typeof globalThis, 'setTimeout' | 'clearTimeout'>
  private readonly sessionTimer: ReturnType<typeof setTimeout>
  private resultTimer?: ReturnType<typeof setTimeout>
  private isStopRequested = false
  private isCancelled = false
  /** Set once, when the run settles. */
  private status?: Status
  private readonly result: Promise<LiveResult>
  private settleResult = { resolve: (_: LiveResult) => {}, reject: (_: Error) => {} }

  constructor(private readonly options: LiveSessionOptions = {}) {
    this.runId = options.runId ?? createSessionId()
    this.languageHints = normalizeSonioxLanguageHints(options.languageHints ?? getLanguageHints())
    this.glossaryTerms = normalizeSonioxGlossaryTerms(options.glossaryTerms ?? getLiveSttGlossaryTerms())
    this.metrics = createSonioxMetrics(this.runId)
    this.reports = createSonioxReports(options, this.metrics)
    this.result = new Promise((resolve, reject) => {
      this.settleResult = { resolve, reject }
    })
    this.timers = options.timerApi ?? globalThis
    this.sessionTimer = this.timers.setTimeout(
      () => this.fail(createError('soniox-live-session-timeout', 'Soniox live session timed out.')),
      SESSION_TIMEOUT_MS,
    )
    void this.open()
  }

  /** The user has pressed stop, or all audio is there. */
  get isStopping(): boolean {
    return this.isStopRequested || this.metrics.audioEndAt !== null
  }

  get isSettled(): boolean {
    return this.status !== undefined
  }

  awaitResult(): Promise<LiveResult> {
    return this.result
  }

  pushChunk(chunk: LivePcmChunk): void {
    if (!this.takesAudio) return
    this.metrics.firstAudioChunkAt ??= Date.now()
    this.feed.push(chunk)
  }

  markStopped(): void {
    this.isStopRequested = true
  }

  signalAudioEnd({ stopTapAt }: LiveAudioEndContext = {}): void {
    if (!this.takesAudio) return
    const now = Date.now()
    this.metrics.audioEndAt = now
    this.metrics.stopTapAt = Number.isFinite(stopTapAt) ? Number(stopTapAt) : now
    this.reports.audioEnded(this.feed.end())
    this.resultTimer = this.timers.setTimeout(() => {
      const message = 'Soniox did not finish the transcript after audio ended.'
      if (this.transcript.text()) this.resolve('timeout_with_text')
      else this.fail(createError('soniox-live-result-timeout', message))
    }, RESULT_TIMEOUT_AFTER_STOP_MS)
  }

  /** The run settles as soon as its socket has closed, or its key has come. */
  cancel(): void {
    this.isCancelled = true
    this.closeSocket()
  }

  private get takesAudio(): boolean {
    return this.metrics.audioEndAt === null && !this.isCancelled && !this.isSettled
  }

  private async open(): Promise<void> {
    const { WebSocketClass = WebSocket } = this.options
    try {
      const { token, websocketUrl, liveSessionId, sonioxRegion } = await createSonioxTemporaryToken()
      Object.assign(this.metrics, { liveSessionId, sonioxRegion })
      if (this.isSettled) {
        // The key came too late, and its ledger entry has still to be given back.
        this.settleUsage()
        return
      }
      if (this.isCancelled) throw createError(...CANCELLED)

      console.log('[SONIOX-LIVE renderer] opening websocket', {
        url: redactToken(websocketUrl),
        model: SONIOX_MODEL,
        languageHints: this.languageHints,
        glossaryTermCount: this.glossaryTerms.length,
      })
      const socket = new WebSocketClass(websocketUrl, sonioxSubprotocols(token))
      socket.onopen = () => this.begin(socket, token)
      socket.onmessage = ({ data }) => this.receive(data)
      socket.onerror = () => this.fail(createError('soniox-live-socket-error', 'Soniox live WebSocket failed.'))
      socket.onclose = ({ code }) => this.endWithSocket(code)
      this.socket = socket
    } catch (error) {
      this.fail(error as Error)
    }
  }

  private begin(socket: WebSocket, key: string): void {
    if (this.isSettled || this.isCancelled) {
      socket.close()
      return
    }
    const now = Date.now()
    this.metrics.wsOpenedAt = now
    this.reports.socketOpened(now)
    socket.send(JSON.stringify(createSonioxConfiguration(key, this.languageHints, this.glossaryTerms)))
    void this.reserveUsage()
    this.feed.connect(socket)
  }

  private receive(data: unknown): void {
    if (this.isSettled || this.isCancelled) return
    this.messagesReceived++
    const message = readObject(data)
    if (!message) {
      console.warn('[SONIOX-LIVE renderer] non-json message ignored')
      return
    }
    const response = parseSonioxResponse(message)
    const { errorType, errorMessage, requestId, finished } = response
    if (errorType) {
      const error = createError(`soniox-${errorType}`, errorMessage ?? 'Soniox live API error.')
      this.fail(Object.assign(error, { requestId }))
      return
    }
    const { metrics } = this
    metrics.sonioxRequestId = requestId ?? metrics.sonioxRequestId
    metrics.finalAudioProcMs = response.finalAudioProcMs ?? metrics.finalAudioProcMs
    metrics.totalAudioProcMs = response.totalAudioProcMs ?? metrics.totalAudioProcMs
    if (response.finalText || response.nonFinalText) metrics.firstPartialAt ??= Date.now()
    this.transcript.add(response)
    this.reports.received(response)
    if (finished) this.resolve('finished')
  }

  private endWithSocket(closeCode: number): void {
    this.metrics.wsClosedAt = Date.now()
    if (this.isSettled) return
    if (this.metrics.audioEndAt !== null && this.transcript.text()) {
      this.resolve('socket_closed_after_audio_end')
      return
    }
    const error = createError('soniox-live-socket-closed', 'Soniox live WebSocket closed before completion.')
    this.fail(Object.assign(error, { closeCode }))
  }

  private resolve(resolveSource: string): void {
    if (this.isCancelled) {
      this.fail(createError(...CANCELLED))
      return
    }
    const { metrics, transcript } = this
    const now = Date.now()
    const text = transcript.text()
    Object.assign(metrics, { finalAt: now, resolveSource })
    this.reports.resolved(now, text)
    this.settle('success')
    this.settleResult.resolve({
      text,
      languageCode: transcript.languageCode(),
      languageConfidence: null,
      metrics,
      liveMetadata: buildSonioxLiveMetadata(transcript.finalTokens()),
    })
  }

  private fail(reason: Error, status: Status = 'error'): void {
    if (this.isSettled) return
    // Whatever ended a cancelled run in the end: nobody is to try its recording in another way.
    const error = this.isCancelled ? createError(...CANCELLED) : reason
    this.settle(this.isCancelled ? 'cancelled' : status, error)
    this.settleResult.reject(error)
  }

  private settle(status: Status, error?: Error & { code?: string; closeCode?: number }): void {
    this.status = status
    this.timers.clearTimeout(this.sessionTimer)
    this.timers.clearTimeout(this.resultTimer)
    this.settleUsage(error?.code)
    this.reports.settled({
      status,
      errorCode: error?.code ?? null,
      closeCode: error?.closeCode ?? null,
      ...this.feed.summary(),
      messagesReceived: this.messagesReceived,
      finalTokenCount: this.transcript.finalTokens().length,
      words: countWords(this.transcript.text()),
    })
    this.closeSocket()
  }

  private closeSocket(): void {
    const { socket } = this
    if (socket && socket.readyState === socket.OPEN) socket.close()
  }

  /** Not awaited: the speech is heard meanwhile. */
  private async reserveUsage(): Promise<void> {
    const { liveSessionId = null, sonioxRegion: region } = this.metrics
    if (this.options.skipUsage) return
    try {
      await startLiveTranscriptionUsage({ liveSessionId, provider: 'soniox', model: SONIOX_MODEL, region })
    } catch (error) {
      warnOfUsage('reservation', error)
      this.fail(createError('soniox-live-usage-reservation-failed', 'Unable to reserve live usage.'), 'cancelled')
    }
  }

  /** Once for every ledger entry. */
  private settleUsage(errorCode: string | null = null): void {
    const { liveSessionId, sonioxRegion, wsOpenedAt, finalAt, firstAudioChunkAt, audioEndAt } = this.metrics
    if (!liveSessionId || this.options.skipUsage) return
    if (this.status === 'success') {
      recordLiveTranscriptionUsage({
        liveSessionId,
        provider: 'soniox',
        model: SONIOX_MODEL,
        sessionDurationSeconds: secondsBetween(wsOpenedAt, finalAt) ?? 0,
        audioDurationSeconds: secondsBetween(firstAudioChunkAt, audioEndAt),
        wordCount: countWords(this.transcript.text()),
        source: 'soniox-local-timestamps',
        region: sonioxRegion,
      }).catch((error) => warnOfUsage('recording', error))
    } else {
      const source = this.status === 'cancelled' ? 'soniox-client-cancel' : 'soniox-client-error'
      cancelLiveTranscriptionUsage({ liveSessionId, source }).catch((error) =>
        warnOfUsage('cancellation', error, { errorCode }),
      )
    }
  }
}

const secondsBetween = (start: number | null = null, end: number | null = null) =>
  start === null || end === null ? null : Math.max(end - start, 0) / 1000

function readObject(data: unknown): object | undefined {
  try {
    const value: unknown = JSON.parse(String(data))
    return typeof value === 'object' && value !== null ? value : undefined
  } catch {
    return undefined
  }
}

function warnOfUsage(step: string, error: unknown, details?: object): void {
  const { code } = readError(error)
  console.warn(`[SONIOX-LIVE renderer] usage ${step} failed`, { code, ...details })
}
