/** Gemini's live transcription, reached through the managed cloud's relay. */
import type { LiveSessionOptions } from '../../../shared/liveTranscription'
import { createGeminiLiveSession } from '../../cloud/supabaseCloud'
import { getLiveSttGlossaryTerms } from '../../settings/glossarySettings'
import { getLanguageHints } from '../../settings/languageSettings'
import { type RelayMessage, RelayRun } from '../relay/relayRun'
import { numberOrNull } from '../socketRun/messageFields'
import { resolveGeminiLanguageCodes } from './geminiLanguageSupport'

const GEMINI_TRANSCRIBE_MODEL = 'gemini-3.5-transcribe-live-preview'
/**
 * Later terms are cut off in list order: of 130 glossary terms, the first 100 are sent.
 */
const MAX_VOCABULARY_TERMS = 100

interface GeminiMetrics {
  setupReadyAt: number | null
  lastFinalAt: number | null
  /**
   * Starts as 'global', then takes the session's location, and finally the region in the relay's
   * ready message.
   */
  vertexLocation: string
  model: string
  smartDictation: true
  relayTiming: RelayMessage['relayTiming'] | null
}

export class GeminiTranscribeRun extends RelayRun<GeminiMetrics> {
  /**
   * Field initialisers run once `super()` has returned, so `this.options` is set here, but both
   * fields are still undefined while the base constructor runs. They are resolved once, so a
   * settings change during the run has no effect on it.
   */
  private readonly languageCodes = resolveGeminiLanguageCodes(this.options.languageHints ?? getLanguageHints())
  private readonly vocabulary = (this.options.glossaryTerms ?? getLiveSttGlossaryTerms()).slice(0, MAX_VOCABULARY_TERMS)

  constructor(options: LiveSessionOptions = {}) {
    super('gemini', 'Gemini Transcribe', options, {
      setupReadyAt: null,
      lastFinalAt: null,
      vertexLocation: 'global',
      model: GEMINI_TRANSCRIBE_MODEL,
      smartDictation: true,
      relayTiming: null,
    })
  }

  /**
   * Replaces the constructor's placeholder location and model with the ones the session was
   * created for.
   */
  protected async createSession() {
    const session = await createGeminiLiveSession()
    this.metrics.vertexLocation = session.vertexLocation
    this.metrics.model = session.model
    return session
  }

  protected configuration() {
    return { languageCodes: this.languageCodes, customVocabulary: this.vocabulary }
  }

  /**
   * The region is fixed, whatever `vertexLocation` says, while the model is the one last named by
   * the session or the relay.
   */
  protected billedAs() {
    return { model: this.metrics.model, region: 'global' }
  }

  protected onReady({ region, model, relayTiming }: RelayMessage): void {
    const { metrics, report } = this
    metrics.setupReadyAt = this.now()
    // `||` also replaces an empty string. A missing region becomes 'global' rather than the
    // session's location, whereas a missing model keeps the earlier value.
    metrics.vertexLocation = region || 'global'
    metrics.model = model || metrics.model
    metrics.relayTiming = relayTiming ?? metrics.relayTiming
    report.timing('GEMINI_SETUP_READY', {
      setupReadyMs: report.msSinceStart(),
      ...this.feed.held(),
      relayTiming: relayTiming ?? null,
    })
    // If the recording stopped before setup was done, `onAudioEnd` found the end held back and
    // logged nothing, so the event is logged here with `waitedForSetup`.
    if (this.hasAudioEnded) {
      report.timing('GEMINI_AUDIO_END_SENT', { afterStopMs: this.msSinceStop, waitedForSetup: true })
    }
  }

  protected onText({ isFinal, afterAudioEndMs }: RelayMessage, text: string): void {
    // A message without the flag counts as interim and leaves `lastFinalAt` alone. Finals that
    // arrive while recording only move that time; those after the stop are logged as well.
    if (isFinal !== true) return
    this.metrics.lastFinalAt = this.now()
    if (!this.hasAudioEnded) return
    this.report.timing('GEMINI_FINAL_RECEIVED', {
      afterStopMs: this.msSinceStop,
      relayAfterAudioEndMs: numberOrNull(afterAudioEndMs),
      textLength: text.length,
    })
  }

  protected override onAudioEnd(): void {
    // True means that the end is still held, in which case `onReady` logs the event later.
    const isHeld = this.feed.end()
    if (!isHeld) this.report.timing('GEMINI_AUDIO_END_SENT', { afterStopMs: this.msSinceStop })
  }

  protected override onCompleted(message: RelayMessage): void {
    const { relayTiming = null } = message
    // A closing message without timing keeps what `onReady` stored, although the log entry below
    // then shows null.
    this.metrics.relayTiming = relayTiming ?? this.metrics.relayTiming
    this.report.timing('GEMINI_RELAY_COMPLETED', {
      afterStopMs: this.msSinceStop,
      relayTiming,
      relayCompletionReason: relayTiming?.completionReason ?? null,
      relayCompletionGraceMs: relayTiming?.completionGraceMs ?? null,
      relayAudioEndToLastFinalMs: relayTiming?.audioEndToLastFinalMs ?? null,
    })
    // Comes last, so the metrics already hold the relay's timing when the base class completes the
    // run.
    super.onCompleted(message)
  }

  protected override conclude(text: string) {
    const details = super.conclude(text)
    // Both spreads are needed: without the inner one, the base class's live metadata would be
    // replaced by the single flag.
    return { ...details, liveMetadata: { ...details.liveMetadata, smartDictation: true } }
  }
}
