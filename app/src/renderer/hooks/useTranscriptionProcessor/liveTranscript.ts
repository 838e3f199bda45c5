import type { LiveProviderId, LiveResult } from '../../../shared/liveTranscription'
import type { DictationRun } from './dictationRun'
import type { DictationSettings } from './dictationSettings'
import type { PipelineTiming } from './pipelineTiming'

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

export interface FinalizeContext {
  run: DictationRun
  settings: DictationSettings
  timing: PipelineTiming
}

export interface FinishedTranscript {
  text: string
  /** Whether a language model has already applied the glossary. */
  neuralGlossaryApplied: boolean
}
