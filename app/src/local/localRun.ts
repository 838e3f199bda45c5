/** One recording's session with the on-device recogniser, which always sees start, audio and end in this order. */

import { getLocalAsrGlossaryTerms, getSmartGlossary } from '../services/settings/glossarySettings'
import { createError } from '../shared/errors'
import type {
  LiveAudioEndContext,
  LivePcmChunk,
  LiveResult,
  LiveRun,
  LiveSessionOptions,
} from '../shared/liveTranscription'
import type { LocalAsrPartial, LocalAsrResult } from '../shared/localAsr'
import { toRecogniserError } from '../shared/localAsrErrors'
import { buildPauseParagraphs } from '../shared/text/pauseParagraphs'
import { startClock } from '../utils/startClock'
import { readLocalSpeechLanguage } from './localLanguage'
import { createLocalRunMetrics, type LocalRunMetrics, reportFinal, reportSessionReady } from './localRunMetrics'
import { writeSpokenForms } from './localTextFinish'

const SAMPLES_PER_MS = 16
/** The most audio held while the recogniser starts: 30 seconds. Beyond it the run fails rather than lose words. */
export const MAX_STARTUP_SAMPLES = 30_000 * SAMPLES_PER_MS

const cancelled = () => createError('local-asr-cancelled', 'Local transcription cancelled.')

export class LocalRun implements LiveRun {
  /** Also the id of the recogniser's session. */
  private readonly runId: string
  private hasAudioEnded = false
  isSettled = false

  private readonly recogniser = window.desktopAPI.localAsr
  private readonly language = readLocalSpeechLanguage()
  /** Read once: a change during the recording counts from the next one on. */
  private readonly smartGlossary = getSmartGlossary()
  private readonly metrics: LocalRunMetrics
  private readonly subscriptions: (() => void)[]
  private readonly started: Promise<void>
  private readonly result: Promise<LiveResult>
  private resolve: (result: LiveResult) => void = () => {}
  private reject: (error: unknown) => void = () => {}

  /** Audio that arrived before the recogniser was ready. Undefined from then on. */
  private held: { chunks: LivePcmChunk[]; samples: number } | undefined = { chunks: [], samples: 0 }
  private partialLength = 0
  private readonly now = startClock()

  constructor(private readonly options: LiveSessionOptions) {
    this.runId = options.runId || crypto.randomUUID()
    this.metrics = createLocalRunMetrics(this.runId, this.now(), options.startTapAt)
    this.result = new Promise((resolve, reject) => {
      this.resolve = resolve
      this.reject = reject
    })
    this.subscriptions = [
      this.recogniser.onPartial((partial) => this.handlePartial(partial)),
      this.recogniser.onSessionError(({ sessionId, message }) => {
        if (sessionId !== this.runId) return
        this.fail(createError('local-asr-session-error', message || 'Local transcription failed.'))
      }),
    ]
    this.started = this.start().catch((error) => this.fail(toRecogniserError(error, 'local-asr-start-failed')))
  }

  pushChunk(chunk: LivePcmChunk): void {
    if (this.isSettled || this.hasAudioEnded) return
    this.metrics.firstAudioChunkAt ??= this.now()
    if (!this.held) {
      this.send(chunk)
      return
    }
    this.held.chunks.push(chunk)
    this.held.samples += Math.floor(chunk.byteLength / 2)
    if (this.held.samples > MAX_STARTUP_SAMPLES) {
      const message = 'Local recognizer took too long to start. Initial audio was not sent.'
      this.fail(createError('local-asr-start-buffer-full', message))
    }
  }

  signalAudioEnd({ stopTapAt }: LiveAudioEndContext = {}): void {
    if (this.isSettled || this.hasAudioEnded) return
    this.hasAudioEnded = true
    this.metrics.audioEndAt = this.now()
    this.metrics.stopTapAt = stopTapAt ?? this.metrics.audioEndAt
    this.end().catch((error) => this.fail(error))
  }

  awaitResult(): Promise<LiveResult> {
    return this.result
  }

  cancel(): void {
    this.fail(cancelled())
  }

  private async start(): Promise<void> {
    const { runId: sessionId, language, metrics } = this
    const glossaryTerms = getLocalAsrGlossaryTerms(this.smartGlossary)
    const answer = await this.recogniser.startSession({ sessionId, language, glossaryTerms })
    if (answer.cancelled) this.fail(cancelled())
    if (answer.cancelled || !this.held) return

    const { chunks, samples } = this.held
    this.held = undefined
    metrics.sessionReadyAt = this.now()
    for (const chunk of chunks) this.send(chunk)
    metrics.sessionStartMs = metrics.sessionReadyAt - metrics.startedAt
    metrics.startupBufferedChunks = chunks.length
    metrics.startupBufferedAudioMs = samples / SAMPLES_PER_MS
    metrics.modelLoadWaitMs = answer.modelLoadWaitMs
    metrics.modelColdStart = answer.coldStart
    reportSessionReady(metrics, this.options.onTimingEvent)
  }

  private send(chunk: LivePcmChunk): void {
    this.metrics.firstAudioSentAt ??= this.now()
    this.recogniser.pushAudio(this.runId, chunk)
  }

  private handlePartial({ sessionId, text }: LocalAsrPartial): void {
    if (sessionId !== this.runId) return
    const detectedAt = this.now()
    if (text && this.metrics.firstPartialAt === null) {
      this.metrics.firstPartialAt = detectedAt
      this.options.onRecognizedText?.()
    }
    const hasGrown = text.length > this.partialLength
    this.partialLength = text.length
    this.options.onTranscriptActivity?.({ detectedAt, isFinal: false, source: 'local-partial' })
    this.options.onProviderSpeechState?.({ active: hasGrown, detectedAt })
  }

  private async end(): Promise<void> {
    await this.started
    if (this.isSettled) return
    const answer = await this.recogniser.endSession(this.runId)
    if (this.isSettled) return
    this.resolve(this.finish(answer))
    this.release()
  }

  private finish(answer: LocalAsrResult): LiveResult {
    const { metrics, smartGlossary } = this
    metrics.finalAt = this.now()
    metrics.resolveSource = 'local_final'
    metrics.audioSeconds = answer.audioSeconds
    reportFinal(metrics, answer, this.options.onTimingEvent)

    const transcript = buildPauseParagraphs(answer)
    // A command for Ask goes to the text model as it was spoken.
    const text = this.options.recordingMode === 'prompt' ? transcript : writeSpokenForms(transcript, this.language)
    const paragraphCount = text ? text.split('\n\n').length : 0
    if (paragraphCount > 1) {
      console.log('[Vudedir Local] paragraphs from pauses', { runId: this.runId, paragraphCount })
    }
    return { text, metrics, liveMetadata: { paragraphCount }, languageCode: null, smartGlossary }
  }

  private fail(error: unknown): void {
    if (this.isSettled) return
    this.release()
    this.recogniser.cancelSession(this.runId)
    this.reject(error)
  }

  private release(): void {
    this.isSettled = true
    this.held = undefined
    for (const unsubscribe of this.subscriptions) unsubscribe()
  }
}
