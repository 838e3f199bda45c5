/**
 * Transcribes a recording with the user's own Gemini key. Cleanup, rewriting and translation happen in the same
 * request.
 */

import { createError, readError } from '../shared/errors'
import { untilAborted } from '../utils/untilAborted'
import { decodeToMono, FILE_SAMPLE_RATE } from './audio/decodeToMono'
import { encodeMonoWav } from './audio/wav'
import { failureKind } from './failureKind'
import { buildUserMessage, SYSTEM_INSTRUCTION, SYSTEM_INSTRUCTION_AGENT } from './geminiClient/messages'
import { stripTimestamps, stripTranslationWrapper } from './geminiClient/transcriptText'
import { askGeminiModel, GEMINI_MODEL } from './ownKey/languageModels'
import { uploadLimitMs } from './recordingLimits'
import { getGeminiApiKey } from './settings/apiSettings'
import { getLanguage } from './settings/languageSettings'
import type { OwnKeyTranscript } from './whisperClient/transcriptionApi'

export interface GeminiOptions {
  styleMode?: string
  /** The target language; "auto" keeps the spoken language. */
  language?: string
  agentMode?: boolean
  /** An additional instruction to apply to the text. */
  prompt?: string
}

export async function transcribeWithGemini(recording: Blob, options: GeminiOptions = {}): Promise<OwnKeyTranscript> {
  const { styleMode, agentMode = false, prompt } = options
  const apiKey = getGeminiApiKey()
  if (!apiKey) throw createError('API_KEY_MISSING')
  const mode = agentMode ? 'AGENT MODE' : styleMode ? `Style: ${styleMode}` : 'DEFAULT MODE (no style)'
  console.log('GEMINI TRANSCRIPTION MODE:', mode, { model: GEMINI_MODEL })

  const message = buildUserMessage({
    styleMode,
    explicitLanguage: options.language ?? getLanguage(),
    agentMode,
    prompt,
  })
  const systemInstruction = {
    role: 'system',
    parts: [{ text: agentMode ? SYSTEM_INSTRUCTION_AGENT : SYSTEM_INSTRUCTION }],
  }
  // For both tries. The WAV is far larger, so by its own size it could take a quarter of an hour more.
  const abortSignal = AbortSignal.timeout(uploadLimitMs(recording))
  const send = async (audio: Blob) => {
    const inlineData = { mimeType: audio.type || 'audio/webm', data: await blobToBase64(audio) }
    const request = askGeminiModel(apiKey, {
      config: { systemInstruction, abortSignal },
      contents: [{ role: 'user', parts: [{ text: message }, { inlineData }] }],
    })
    // The client's own error would not tell that the time is up.
    return untilAborted(request, abortSignal)
  }
  const answer = await send(recording).catch(async (error) => {
    if (!isFormatRefusal(error)) throw error
    console.warn('Gemini refused the recording, which is sent once more as WAV:', error)
    return send(await convertToWav(recording))
  })
  const text = stripTimestamps(stripTranslationWrapper(answer.text))
  warnOfImplausibleText(text)
  return { text, usage: mapUsageMetadata(answer), modelUsed: GEMINI_MODEL }
}

/** Google's documentation does not list WebM, the format of a recording. */
const isFormatRefusal = (error: unknown) => readError(error).status === 400 && failureKind(error) === 'other'

/** Mono at 16 kHz, because Gemini takes at most 20 MB in one request: about eight minutes. */
async function convertToWav(recording: Blob): Promise<Blob> {
  const { samples } = await decodeToMono(recording)
  return new Blob([encodeMonoWav(samples, FILE_SAMPLE_RATE)], { type: 'audio/wav' })
}

function mapUsageMetadata({ usageMetadata }: Awaited<ReturnType<typeof askGeminiModel>>) {
  if (!usageMetadata) return null
  const { promptTokenCount = 0, candidatesTokenCount = 0 } = usageMetadata
  return { input_tokens: promptTokenCount, output_tokens: candidatesTokenCount }
}

async function blobToBase64(recording: Blob): Promise<string> {
  const reader = new FileReader()
  await new Promise((resolve, reject) => {
    reader.onload = resolve
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(recording)
  })
  return String(reader.result).replace(/^.*,/, '')
}

/** Logs only lengths, never the text. */
function warnOfImplausibleText(text: string): void {
  if (!text) console.warn('Gemini returned empty text, this should not happen')
  else if (!/[a-zа-я]/i.test(text)) {
    console.warn('Gemini returned text without letters, possible hallucination:', text.length)
  }
  if (text.split(/\s+/).length > 500) {
    console.warn('Gemini returned unusually long text, possible hallucination:', text.length)
  }
}
