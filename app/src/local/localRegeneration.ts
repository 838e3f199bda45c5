/** Transcribes a saved recording again, entirely on the device. */
import { getLocalAsrGlossaryTerms, getSmartGlossary } from '../services/settings/glossarySettings'
import { toRecogniserError } from '../shared/localAsrErrors'
import { buildPauseParagraphs } from '../shared/text/pauseParagraphs'
import { decodeRecordingToPcm16 } from './localAudioDecode'
import { readLocalSpeechLanguage } from './localLanguage'
import { applyLocalPrompt, captureLocalPrompt } from './localPromptPipeline'
import { finishLocalText, writeSpokenForms } from './localTextFinish'

export interface LocalRegeneration {
  /** Empty when nothing was recognised. */
  text: string
  language: string
  /** The chosen language gave no text, so the recording was transcribed again with automatic detection. */
  usedAutoFallback: boolean
}

/** Unlike a live dictation, it never skips the rewrite, and fails when the rewrite does. */
export async function regenerateRecordingLocally(
  audioBlob: Blob,
  { signal }: { signal?: AbortSignal } = {},
): Promise<LocalRegeneration> {
  const prompt = captureLocalPrompt()
  const smartGlossary = getSmartGlossary()
  const glossaryTerms = getLocalAsrGlossaryTerms(smartGlossary)
  signal?.throwIfAborted()
  const { pcm } = await decodeRecordingToPcm16(audioBlob)

  const recognise = (language: string) => {
    signal?.throwIfAborted()
    return window.desktopAPI.localAsr.transcribeRecording({ pcm, language, glossaryTerms }).catch((error) => {
      throw toRecogniserError(error, 'local-asr-failed')
    })
  }
  const language = readLocalSpeechLanguage()
  const firstAnswer = await recognise(language)
  const usedAutoFallback = !firstAnswer.text.trim() && language !== 'auto'
  const answer = usedAutoFallback ? await recognise('auto') : firstAnswer

  const textLanguage = usedAutoFallback ? 'auto' : language
  const written = writeSpokenForms(buildPauseParagraphs(answer), textLanguage)
  const { text } = await applyLocalPrompt(finishLocalText(written, smartGlossary, textLanguage), { prompt, signal })
  console.log('[Vudedir Local] recording regenerated on this computer', {
    language,
    usedAutoFallback,
    audioSeconds: answer.audioSeconds,
    textLength: text.length,
  })
  return { text, language, usedAutoFallback }
}
