/** From a saved recording to its text, by the same steps as a dictation. */

import { createError } from '../../shared/errors'
import { untilAborted } from '../../utils/untilAborted'
import { analyzeAudioContent } from '../ownKey/audioAnalysis'
import { getProviderMode } from '../providers'
import { getByokProvider } from '../settings/advancedSettings'
import { getAgentMode, getDictationStyleMode } from '../settings/formattingSettings'
import { getEnableGpt } from '../settings/gptSettings'
import type { HistoryRegenerateMode } from '../settings/historySettings'
import { handleNewTranscript } from '../textProcessor'
import { enhanceWithContext } from '../textProcessor/gpt'
import { transcribeAudio } from '../whisperClient'

export const NO_SPEECH_DETECTED = 'NO_SPEECH_DETECTED'

export interface TranscriptionWishes {
  mode?: HistoryRegenerateMode
  /** The language of the text. */
  language?: string
  /** Wins over `language`: the target of a translation. */
  languageOverride?: string
  /** "raw" keeps what was said word for word. By default the style of dictations. */
  styleMode?: string
  agentMode?: boolean
}

export async function transcribeAgain(
  recording: Blob,
  {
    mode = 'fast',
    language,
    languageOverride,
    styleMode = getDictationStyleMode(),
    agentMode = getAgentMode(),
  }: TranscriptionWishes,
  signal: AbortSignal,
): Promise<string> {
  const isTranslation = mode === 'translate'
  const isOwnOpenAiKey = getProviderMode() === 'bring-your-key' && getByokProvider() === 'openai'

  // Speech models invent a sentence for a recording without one.
  const { hasSpeech, durationSeconds } = await untilAborted(analyzeAudioContent(recording), signal)
  if (!hasSpeech) throw createError(NO_SPEECH_DETECTED)

  const transcription = transcribeAudio(recording, {
    // Of OpenAI's models the only one that translates.
    transcriptionModelOverride: isTranslation ? 'whisper-1' : undefined,
    languageOverride: languageOverride || language,
    durationSeconds,
    agentMode,
    styleMode,
    rawPrompt: styleMode === 'raw',
    skipActivePrompt: isTranslation,
  })
  const heard = await untilAborted(transcription, signal)
  if (!heard) throw createError('TRANSCRIPTION_EMPTY')

  window.desktopAPI.sendTranscriptionStatus('prompt-applying')
  let text = await handleNewTranscript(heard, { punctuationMode: styleMode === 'casual' ? 'casual' : 'standard' })
  if (isOwnOpenAiKey && !agentMode && !isTranslation && getEnableGpt()) {
    text = await untilAborted(enhanceWithContext(text), signal)
  }
  if (!text) throw createError('PROCESSING_FAILED')
  return text
}
