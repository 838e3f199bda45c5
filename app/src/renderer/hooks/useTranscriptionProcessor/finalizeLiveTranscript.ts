import { getLocalSpeechLanguage } from '../../../services/settings/languageSettings'
import type { LiveProviderId, LiveResult } from '../../../shared/liveTranscription'
import { removeFillerUm } from '../../../shared/text/disfluencyCleanup'
import { cleanupLocalTranscript } from '../../../shared/text/localTranscriptCleanup'
import { countWords } from '../../../shared/text/phrases'
import type { DictationRun } from './dictationRun'
import type { DictationSettings } from './dictationSettings'
import { millisecondsOfSpeechService, type PipelineTiming } from './pipelineTiming'

const DISPLAY_NAMES: Record<LiveProviderId, string> = {
  deepgram: 'Deepgram',
  soniox: 'Soniox',
  gladia: 'Gladia',
  whisperlivekit: 'WhisperLiveKit',
  aws: 'Amazon Transcribe',
  gemini: 'Gemini Transcribe',
  local: 'Vudedir Local',
  assemblyai: 'AssemblyAI',
}
export const getLiveProviderDisplayName = (provider: LiveProviderId) => DISPLAY_NAMES[provider]

export interface LiveTranscript {
  provider: LiveProviderId
  result: LiveResult
}

interface Circumstances {
  run: DictationRun
  settings: DictationSettings
  timing: PipelineTiming
}

/** Makes the text that a live run heard into the text that the user meant. */
export async function finalizeLiveTranscript(
  { provider, result }: LiveTranscript,
  circumstances: Circumstances,
): Promise<string> {
  const { settings, timing } = circumstances
  if (provider === 'local') {
    timing.transformKind = 'local-deterministic'
    return cleanupLocalTranscript(result.text, { language: getLocalSpeechLanguage() })
  }
  const text = result.text.trim()
  const { languageCode, languageConfidence = null, liveMetadata } = result
  console.log('[LIVE renderer] stt result before cleanup', {
    provider,
    textLength: text.length,
    words: countWords(text),
    sttAfterStopMs: millisecondsOfSpeechService(result.metrics),
    languageCode,
    languageConfidence,
    liveTurnCount: liveMetadata?.turnCount ?? null,
    liveWordMetadataCount: liveMetadata?.wordMetadataCount ?? null,
    liveLowConfidenceWordCount: liveMetadata?.lowConfidenceWordCount ?? null,
  })
  if (text && settings.targetLanguage) return translate(text, settings.targetLanguage, provider, circumstances)
  timing.transformKind = 'skipped'
  return removeFillerUm(text, languageCode || settings.language)
}

async function translate(
  text: string,
  targetLanguage: string,
  provider: LiveProviderId,
  { run, settings, timing }: Circumstances,
): Promise<string> {
  run.show({ shortcutInfo: `Translating to ${targetLanguage}...` })
  timing.transformKind = 'translation'
  timing.transformStartedAt = performance.now()
  const { styleMode } = settings
  const answer = await run.translateText(text, targetLanguage, { styleMode, provider })
  timing.transformFinishedAt = performance.now()
  timing.transformModel = answer.modelUsed ?? answer.debug?.modelUsed
  const translation = answer.text || text
  console.log('[LIVE renderer] translation complete', {
    provider,
    translationMs: Math.round(timing.transformFinishedAt - timing.transformStartedAt),
    targetLanguage,
    modelUsed: timing.transformModel,
    inputTextLength: text.length,
    outputTextLength: translation.length,
    outputWords: countWords(translation),
  })
  return translation
}
