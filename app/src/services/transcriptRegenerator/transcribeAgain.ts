/** Transcribes a saved recording with the same steps as a dictation. */

import { createError } from '../../shared/errors'
import type { ProviderMode } from '../../shared/providerMode'
import { untilAborted } from '../../utils/untilAborted'
import { analyzeAudioContent } from '../ownKey/audioAnalysis'
import { getByokProvider } from '../settings/advancedSettings'
import { getAgentMode, getDictationStyleMode } from '../settings/formattingSettings'
import { getEnableGpt } from '../settings/gptSettings'
import type { HistoryRegenerateMode } from '../settings/historySettings'
import { handleNewTranscript } from '../textProcessor'
import { enhanceWithContext } from '../textProcessor/gpt'
import { transcribeAudio } from '../whisperClient'

/**
 * Raised before anything is sent for transcription, so it differs from TRANSCRIPTION_EMPTY, which
 * means that a transcription ran and returned no text.
 */
export const NO_SPEECH_DETECTED = 'NO_SPEECH_DETECTED'

export interface TranscriptionWishes {
  mode?: HistoryRegenerateMode
  /** The language of the text. */
  language?: string
  /** The target of a translation. Overrides `language`. */
  languageOverride?: string
  /** "raw" transcribes word for word. Defaults to the dictation style. */
  styleMode?: string
  /**
   * Defaults to the user's current agent setting. When it is on, the extra enhancement pass at the
   * end is skipped.
   */
  agentMode?: boolean
}

type OnDeviceRegenerator = (recording: Blob, options: { signal: AbortSignal }) => Promise<{ text: string }>

/**
 * Unset until the main window injects it. Until then, a run in Local mode ends with
 * `local-asr-unavailable`.
 */
let regenerateOnDevice: OnDeviceRegenerator | undefined

/** Injected by the main window, because Local mode depends on the services and cannot be imported here. */
export function setOnDeviceRegenerator(regenerator: OnDeviceRegenerator): void {
  regenerateOnDevice = regenerator
}

/**
 * Translation is refused before the regenerator is looked up, so a translation in Local mode gets
 * the cloud error even where no regenerator was injected.
 */
async function transcribeOnDevice(recording: Blob, isTranslation: boolean, signal: AbortSignal): Promise<string> {
  if (isTranslation) throw createError('cloud-feature-required', 'Translation needs Vudedir Cloud.')
  if (!regenerateOnDevice) {
    throw createError('local-asr-unavailable', 'Local transcription is not available in this build.')
  }
  const { text } = await untilAborted(regenerateOnDevice(recording, { signal }), signal)
  if (!text) throw createError('TRANSCRIPTION_EMPTY')
  return text
}

/**
 * Checks for speech, transcribes, then processes the text. A missing result at any stage becomes
 * an error with its own code, so a caller that gets a string can rely on it not being empty.
 */
export async function transcribeAgain(
  recording: Blob,
  {
    mode = 'fast',
    language,
    languageOverride,
    styleMode = getDictationStyleMode(),
    agentMode = getAgentMode(),
  }: TranscriptionWishes,
  serviceMode: ProviderMode,
  signal: AbortSignal,
): Promise<string> {
  const isTranslation = mode === 'translate'
  const isOwnOpenAiKey = serviceMode === 'bring-your-key' && getByokProvider() === 'openai'

  // Speech models hallucinate a sentence for a recording without speech.
  const { hasSpeech, durationSeconds } = await untilAborted(analyzeAudioContent(recording), signal)
  // This comes before the split by service mode, so a silent recording is rejected for on-device
  // transcription as well.
  if (!hasSpeech) throw createError(NO_SPEECH_DETECTED)
  // On-device text is returned as it is: the language, style and agent wishes are not used, and
  // the processing below does not run.
  if (serviceMode === 'local') return transcribeOnDevice(recording, isTranslation, signal)

  // An empty `languageOverride` falls back to `language`. With "de" as the override and "en" as
  // the language, "de" is passed on.
  const transcription = transcribeAudio(recording, {
    languageOverride: languageOverride || language,
    durationSeconds,
    serviceMode,
    agentMode,
    styleMode,
    rawPrompt: styleMode === 'raw',
    skipActivePrompt: isTranslation,
  })
  const heard = await untilAborted(transcription, signal)
  if (!heard) throw createError('TRANSCRIPTION_EMPTY')

  window.desktopAPI.sendTranscriptionStatus('prompt-applying')
  let text = await handleNewTranscript(heard, { styleMode })
  // This second pass applies to the user's own OpenAI key alone. Agent answers and translations
  // are left as `handleNewTranscript` returned them.
  if (isOwnOpenAiKey && !agentMode && !isTranslation && getEnableGpt()) {
    text = await untilAborted(enhanceWithContext(text, serviceMode), signal)
  }
  if (!text) throw createError('PROCESSING_FAILED')
  return text
}
