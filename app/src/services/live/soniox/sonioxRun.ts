/** Soniox's real-time protocol: the live provider of Cloud mode. */

import { createError } from '../../../shared/errors'
import type { LiveSessionOptions } from '../../../shared/liveTranscription'
import { countWords } from '../../../shared/text/phrases'
import { getLiveSttGlossaryTerms } from '../../settings/glossarySettings'
import { getLanguageHints } from '../../settings/languageSettings'
import { secondsBetween, type UsageReport } from '../socketRun/liveUsage'
import { type RunEnding, SocketRun, type SocketService } from '../socketRun/socketRun'
import {
  canBeSubprotocol,
  createSonioxConfiguration,
  normalizeSonioxGlossaryTerms,
  SONIOX_MODEL,
} from './sonioxConfiguration'
import { normalizeSonioxLanguageHints } from './sonioxLanguageSupport'
import {
  buildSonioxLiveMetadata,
  createSonioxTranscript,
  parseSonioxResponse,
  type SonioxMessage,
  type SonioxResponse,
} from './sonioxResponses'
import { createSonioxTemporaryToken } from './sonioxTokenManager'

const SONIOX: SocketService = {
  provider: 'soniox',
  codePrefix: 'soniox-live',
  name: 'Soniox',
  logTag: '[SONIOX-LIVE renderer]',
  socketError: 'Soniox live WebSocket failed.',
  socketClosed: () => 'Soniox live WebSocket closed before completion.',
  endFrame: '',
}

/**
 * Extra metrics of this run, kept beside those the class reads from the base, such as `wsOpenedAt`
 * and `liveSessionId`. The nullable ones stay null until a response carries a value.
 */
interface SonioxMetrics {
  sonioxRegion: string
  sonioxRequestId: string | null
  /** How much of the audio the service has processed. */
  finalAudioProcMs: number | null
  /**
   * In milliseconds. `recognisedSeconds` is derived from it, with null counting as 0.
   */
  totalAudioProcMs: number | null
}

/**
 * Runs one recording against Soniox: `connect` fetches a key, `onOpen` configures the session and
 * starts the audio, and `onMessage` collects tokens in `transcript` until a response is marked
 * finished. A service error, a timeout or an early close can also end the run, and what happens to
 * the last two depends on whether `text()` has anything yet.
 */
export class SonioxRun extends SocketRun<SonioxMetrics> {
  /**
   * Field initialisers run after `super()` returns, which is why `this.options` can be read here.
   * An empty list passed by the caller is kept; the settings are consulted only for null or
   * undefined.
   */
  private readonly languageHints = normalizeSonioxLanguageHints(this.options.languageHints ?? getLanguageHints())
  private readonly glossaryTerms = normalizeSonioxGlossaryTerms(this.options.glossaryTerms ?? getLiveSttGlossaryTerms())
  private readonly transcript = createSonioxTranscript()

  constructor(options: LiveSessionOptions = {}) {
    // The region is a starting value that `connect` replaces with the one delivered with the
    // token. It remains in the summary when the token request fails.
    super(SONIOX, options, {
      sonioxRegion: 'global',
      sonioxRequestId: null,
      finalAudioProcMs: null,
      totalAudioProcMs: null,
    })
  }

  protected async connect() {
    const { token, websocketUrl, liveSessionId, sonioxRegion } = await createSonioxTemporaryToken()
    // Stored before the handshake step, so that a failure there still leaves `usageReport` the
    // session id whose reservation it has to cancel.
    Object.assign(this.metrics, { liveSessionId, sonioxRegion })
    // The WebSocket constructor throws on a subprotocol with characters the standard forbids, so
    // the key travels this way only if it fits. Otherwise the desktop bridge is given the key for
    // the next handshake and the socket is opened with the URL alone.
    if (canBeSubprotocol(token)) return { url: websocketUrl, protocols: ['soniox-api-key', token] }
    // A cancelled run opens no socket, so its key would end up with the next recording's.
    if (!this.isSettled) await window.desktopAPI.soniox.addKeyToNextHandshake(token)
    return { url: websocketUrl }
  }

  /**
   * Order matters: the configuration has to go out before `startStreaming`, since the service
   * needs it to interpret the audio. `connect` has already filled the session id and region that
   * the reservation takes from `identity`.
   */
  protected onOpen(): void {
    const { languageHints, glossaryTerms } = this
    this.report.socketOpened()
    // Logs how many glossary terms are in use, not the terms themselves.
    this.report.log('configuring', { model: SONIOX_MODEL, languageHints, glossaryTermCount: glossaryTerms.length })
    this.send(createSonioxConfiguration(languageHints, glossaryTerms))
    this.reserveUsage(this.identity)
    this.startStreaming()
  }

  /**
   * An error response ends the run at once and its other fields are ignored. Otherwise the tokens
   * are added before anything is reported or resolved, because `text()` and `conclude` read the
   * transcript and a finished response may bring the last words with it.
   */
  protected onMessage(message: SonioxMessage): void {
    const response = parseSonioxResponse(message)
    const { errorType, errorMessage, requestId, finished } = response
    if (errorType) {
      this.fail(createError(`soniox-${errorType}`, errorMessage ?? 'Soniox live API error.', { requestId }))
      return
    }
    const { metrics } = this
    // A response may omit these fields, and `??` then keeps the last known value. A reported 0
    // still replaces it.
    metrics.sonioxRequestId = requestId ?? metrics.sonioxRequestId
    metrics.finalAudioProcMs = response.finalAudioProcMs ?? metrics.finalAudioProcMs
    metrics.totalAudioProcMs = response.totalAudioProcMs ?? metrics.totalAudioProcMs
    // Set once, by the first response with any text, final or not.
    if (response.finalText || response.nonFinalText) metrics.firstPartialAt ??= this.now()
    this.transcript.add(response)
    this.reportResponse(response)
    if (finished) this.resolve('finished')
  }

  /**
   * Turns one response into report events. Text is flagged as final only when final tokens came
   * and nothing is pending: three final tokens with an empty `nonFinalText` give true, the same
   * tokens with "so" still pending give false.
   */
  private reportResponse({ finalTokens, finalText, nonFinalText, endpointCount, finished }: SonioxResponse): void {
    const { report } = this
    const { finalAudioProcMs, totalAudioProcMs } = this.metrics
    if (this.hasAudioEnded) {
      report.timing('SONIOX_POST_STOP_RESULT', {
        finished,
        finalTokenCount: finalTokens.length,
        hasNonFinalText: nonFinalText !== '',
        endpointCount,
        finalAudioProcMs,
        totalAudioProcMs,
        afterStopMs: this.msSinceStop,
      })
    }
    if (finalText || nonFinalText) report.textArrived('soniox-text', finalTokens.length > 0 && !nonFinalText)
    // An endpoint takes precedence over pending text. With `endpointCount` 1 and `nonFinalText`
    // "so", speech is reported as stopped and the turn as finalized; a later response with pending
    // text and no endpoint switches speech on again. With neither, the state is left as it was.
    if (endpointCount > 0) {
      report.speechState(false)
      report.turnFinalized()
    } else if (nonFinalText) report.speechState(true)
  }

  protected onAudioEnd(): void {
    // `feed.end()` is evaluated as part of the argument, so the feed has ended by the time the
    // event is logged.
    this.report.timing('SONIOX_END_OF_AUDIO_SENT', { queued: this.feed.end() })
  }

  protected onResultTimeout(): void {
    // Text that has already arrived is worth keeping, so the run then ends as unfinished rather
    // than failed.
    if (this.text()) this.endUnfinished('timeout_with_text')
    else this.fail(this.error('result-timeout', 'Soniox did not finish the transcript after audio ended.'))
  }

  /** A close without any text is a failure, so that the saved recording is transcribed instead. */
  protected override onClose(closeCode: number): void {
    if (this.text()) super.onClose(closeCode)
    else this.failAsClosed(closeCode)
  }

  protected text(): string {
    return this.transcript.text()
  }

  protected override recognisedSeconds(): number {
    // Milliseconds to seconds: 2500 gives 2.5, and 0 stands for "nothing reported yet".
    return (this.metrics.totalAudioProcMs ?? 0) / 1000
  }

  /**
   * The metadata is built from final tokens only, so words that were still provisional at the end
   * have no entry in it.
   */
  protected conclude(text: string) {
    this.report.timing('SONIOX_RESOLVED', this.resolution(text))
    return {
      languageCode: this.transcript.languageCode(),
      languageConfidence: null,
      liveMetadata: buildSonioxLiveMetadata(this.transcript.finalTokens()),
    }
  }

  protected override release(ending: RunEnding): void {
    // The summary logs a timeout as "error", while `super.release` still receives the ending with
    // its own status.
    const { resolveSource, sonioxRegion: region, wsOpenedAt } = this.metrics
    this.report.timing('SONIOX_SESSION_SUMMARY', {
      resolveSource,
      region,
      socketOpened: wsOpenedAt !== null,
      status: ending.status === 'timeout' ? 'error' : ending.status,
      errorCode: ending.error?.code ?? null,
      closeCode: ending.error?.closeCode ?? null,
      ...this.feed.summary(),
      messagesReceived: this.messagesReceived,
      finalTokenCount: this.transcript.finalTokens().length,
      words: countWords(this.text()),
    })
    super.release(ending)
  }

  /** Every failure cancels the ledger entry, even when the socket never opened. */
  protected usageReport({ status }: RunEnding): UsageReport {
    // Any status other than success cancels. "cancelled" gives the source "soniox-client-cancel";
    // the rest, timeouts included, give "soniox-client-error".
    const { liveSessionId, wsOpenedAt, finalAt, firstAudioChunkAt, audioEndAt } = this.metrics
    if (status !== 'success') {
      return { cancel: { liveSessionId, source: `soniox-client-${status === 'cancelled' ? 'cancel' : 'error'}` } }
    }
    // Durations come from timestamps taken in this client. A missing session duration is sent as
    // 0, whereas the audio duration has no such fallback.
    return {
      finish: {
        ...this.identity,
        sessionDurationSeconds: secondsBetween(wsOpenedAt, finalAt) ?? 0,
        audioDurationSeconds: secondsBetween(firstAudioChunkAt, audioEndAt),
        wordCount: countWords(this.text()),
        source: 'soniox-local-timestamps',
      },
    }
  }

  /**
   * Shared by the reservation and the finish report so that both name the same session, model and
   * region. It reads the metrics on each access, so it must be used after `connect` has stored the
   * session id.
   */
  private get identity() {
    const { liveSessionId, sonioxRegion: region } = this.metrics
    return { liveSessionId, provider: 'soniox', model: SONIOX_MODEL, region }
  }
}
