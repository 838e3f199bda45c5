/*
 * Turns the raw result of a live run into the text to paste. Local transcripts take a short path
 * with rule-based cleanup on the device. For other providers, fragments are joined first and
 * artifacts removed next, and one provider's recording may then be rechecked. What remains is
 * either translated or freed of filler words and handed to `cleanUpTranscript`. Text that turns
 * out empty on the way ends the run early, before a model is asked.
 */
import { readLocalSpeechLanguage } from '../../../local/localLanguage'
import { stitchLiveTranscriptFragments } from '../../../services/live/liveTranscriptStitcher'
import { sanitizeFullLiveTranscript } from '../../../services/live/whisperArtifactSanitizer'
import { getLanguageHints } from '../../../services/settings/languageSettings'
import type { LiveProviderId } from '../../../shared/liveTranscription'
import { removeFillerUm } from '../../../shared/text/disfluencyCleanup'
import { cleanupLocalTranscript } from '../../../shared/text/localTranscriptCleanup'
import { countWords } from '../../../shared/text/phrases'
import { cleanUpTranscript } from './cleanUpTranscript'
import type { FinalizeContext, FinishedTranscript, LiveTranscript } from './liveTranscript'
import { getSttAfterStopMs } from './pipelineTiming'
import { recheckRecording } from './recheckRecording'

/** Repairs a live transcript, then translates it or cleans it up. */
export async function finalizeLiveTranscript(
  transcript: LiveTranscript,
  context: FinalizeContext,
): Promise<FinishedTranscript> {
  const { provider, result } = transcript
  const { settings, timing } = context
  // Must stay ahead of the steps below, because those can send the text or the recording to a
  // cloud service.
  if (provider === 'local') {
    timing.transformKind = 'local-deterministic'
    const text = cleanupLocalTranscript(result.text, { language: readLocalSpeechLanguage() })
    return { text, neuralGlossaryApplied: false }
  }

  const { languageCode } = result
  const stitched = stitchLiveTranscriptFragments(result.text)
  const joined = stitched.changed ? stitched.text : result.text
  // Works on the joined text, so a phrase that was split over two fragments is seen whole. The
  // language hints widen what counts as expected text beyond the detected language.
  const artifacts = sanitizeFullLiveTranscript(joined, { languageCode, expectedLanguages: getLanguageHints() })
  logTranscript(transcript, artifacts.text, [...stitched.reasons, ...artifacts.reasons])

  // Undefined means that the sanitized text stands. An empty string would count as a recheck
  // result, because `??` replaces only null and undefined, and would end the run two lines below.
  const recheckedText =
    provider === 'assemblyai' ? await recheckRecording(joined, artifacts, transcript, context) : undefined
  const text = recheckedText ?? artifacts.text
  if (!text.trim()) return { text: '', neuralGlossaryApplied: false }

  // Translation excludes the cleanup: the text goes out with its filler words, and
  // `cleanUpTranscript` is not called.
  if (settings.targetLanguage) return translate(text, settings.targetLanguage, provider, context)
  // `||` makes an empty language code fall back to the language from the settings too.
  const fluent = removeFillerUm(text, languageCode || settings.language)
  // A second check is needed because removing the filler can empty a text that passed the first
  // one, as with "Um."
  if (!fluent.trim()) return { text: '', neuralGlossaryApplied: false }
  const repairs = { artifacts, isRechecked: recheckedText !== undefined }
  return cleanUpTranscript(fluent, repairs, transcript, context)
}

/**
 * Logs lengths, counts and the reasons for repairs, but not the transcript itself.
 */
function logTranscript({ provider, result }: LiveTranscript, text: string, repairs: string[]): void {
  const { languageCode, languageConfidence = null, liveMetadata, metrics } = result
  console.log('[LIVE renderer] stt result before cleanup', {
    provider,
    textLength: text.length,
    words: countWords(text),
    repairs,
    sttAfterStopMs: getSttAfterStopMs(metrics),
    languageCode,
    languageConfidence,
    liveTurnCount: liveMetadata?.turnCount ?? null,
    liveWordMetadataCount: liveMetadata?.wordMetadataCount ?? null,
    liveLowConfidenceWordCount: liveMetadata?.lowConfidenceWordCount ?? null,
  })
}

/** Rejects if the request fails: untranslated text must not be pasted. */
async function translate(
  text: string,
  targetLanguage: string,
  provider: LiveProviderId,
  { run, settings, timing }: FinalizeContext,
): Promise<FinishedTranscript> {
  // Kind and start time are set before the request, so a rejected translation still shows up in
  // the timing as one, without an end time.
  timing.transformKind = 'translation'
  timing.transformStartedAt = performance.now()
  const { styleMode } = settings
  const answer = await run.translateText(text, targetLanguage, { styleMode, provider })
  timing.transformFinishedAt = performance.now()
  timing.transformModel = answer.modelUsed ?? answer.debug?.modelUsed
  console.log('[LIVE renderer] translation complete', {
    provider,
    translationMs: Math.round(timing.transformFinishedAt - timing.transformStartedAt),
    targetLanguage,
    modelUsed: timing.transformModel,
    inputTextLength: text.length,
    outputTextLength: answer.text?.length ?? 0,
  })
  return { text: answer.text || text, neuralGlossaryApplied: false }
}
