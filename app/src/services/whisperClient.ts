/** Transcribes a finished recording in the managed cloud or with the user's own key, depending on the service mode. */
import { createError, errorCode, errorWith, readError } from '../shared/errors'
import type { ProviderMode } from '../shared/providerMode'
import { logAnalyticsEvent, logByokUsage } from './analytics'
import { transcribeWithSupabase } from './cloud/supabaseCloud'
import { transcribeWithGemini } from './geminiClient'
import { getCachedOpenAIClient, hurry } from './ownKey/ownKeyClients'
import { getProviderMode, PROVIDER_MODES } from './providers'
import { type ByokProvider, getByokProvider, getPreferredWhisperModel } from './settings/advancedSettings'
import { getActiveApiKey, getGeminiApiKey } from './settings/apiSettings'
import { getAgentMode } from './settings/formattingSettings'
import { getActivePrompt, getEnableGpt } from './settings/gptSettings'
import { getLanguage, translationTarget } from './settings/languageSettings'
import { getStorageNamespace } from './settings/storageNamespace'
import { MANAGED_CLOUD_KEY } from './usage/usageStats'
import {
  createTranscription,
  GPT_TRANSCRIBE_CLEANUP_PROMPT,
  type OwnKeyTranscript,
  translateText,
} from './whisperClient/transcriptionApi'
import { recordTranscriptionUsage } from './whisperClient/transcriptionUsage'
import { toUploadFile } from './whisperClient/uploadFile'

export {
  cancelFileTranscription,
  resetTranscriptionCancellation,
  transcribeAudioFile,
} from './whisperClient/fileTranscription'

/**
 * What a caller may state about a recording. transcribeAudio fills in the duration, mode, language
 * and agent mode from defaults or stored settings when they are left out.
 */
export interface BatchTranscriptionOptions {
  durationSeconds?: number
  /** The mode in which the recording was made. It is never sent to the services of another mode. */
  serviceMode?: ProviderMode
  /** Overrides the stored setting. */
  languageOverride?: string
  agentMode?: boolean
  /** "raw" for literal transcription; none for the default style. */
  styleMode?: string
  /** The clip is a spoken question or instruction and must be transcribed word for word. */
  rawPrompt?: boolean
  /** "live_batch_fallback" when retrying a recording whose live run failed. */
  usageContext?: string
  /** Set when a history entry is regenerated as a translation. */
  skipActivePrompt?: boolean
}

/**
 * The options with their gaps filled, fixed once when the call begins. Changing the language or
 * signing in to another account during the request does not alter them.
 */
interface Circumstances extends BatchTranscriptionOptions {
  durationSeconds: number
  agentMode: boolean
  model: string
  /** The target language, or "auto". */
  language: string
  /**
   * The storage namespace at the start. reportFailure compares it with the current one, so that a
   * failure is not put down to an account that signed in later.
   */
  namespace: string
}

/** Returns an empty string for silence. */
export async function transcribeAudio(recording: Blob, options: BatchTranscriptionOptions = {}): Promise<string> {
  const currentMode = getProviderMode()
  const { serviceMode = currentMode } = options
  // Either mode being Local is enough to refuse. A clip recorded in Local stays on the computer
  // after a switch to the cloud, and a clip from the cloud is not sent once Local is on.
  if (currentMode === PROVIDER_MODES.LOCAL || serviceMode === PROVIDER_MODES.LOCAL) {
    throw createError('local-mode-cloud-blocked', 'Cloud transcription is not available in Vudedir Local.')
  }
  // The options are spread first so that the resolved values below replace them, including any
  // that are undefined. An explicit agentMode of false wins over the stored setting, whereas an
  // empty languageOverride falls back to the stored language.
  const circumstances: Circumstances = {
    ...options,
    durationSeconds: options.durationSeconds ?? 0,
    agentMode: options.agentMode ?? getAgentMode(),
    model: getPreferredWhisperModel(),
    language: options.languageOverride || getLanguage(),
    namespace: getStorageNamespace(),
  }
  // Follows the mode of the recording, not the current one. Local has been ruled out above, so
  // whatever is not the cloud uses the user's key.
  return serviceMode === PROVIDER_MODES.CLOUD
    ? transcribeInCloud(recording, circumstances)
    : transcribeWithOwnKey(recording, circumstances)
}

/** Undefined for the Default prompt, which is applied only in the pass after transcription. */
const chosenPrompt = () => (getEnableGpt() && getActivePrompt()) || undefined

async function transcribeInCloud(recording: Blob, circumstances: Circumstances): Promise<string> {
  const { durationSeconds, language, agentMode, rawPrompt = false, usageContext, skipActivePrompt } = circumstances
  // Any of these cases leaves out the user's prompt, which could otherwise rewrite words that have
  // to stay as spoken.
  const isLiteral = skipActivePrompt || agentMode || rawPrompt || usageContext === 'live_batch_fallback'
  const { namespace } = circumstances
  const styleMode = rawPrompt ? 'raw' : circumstances.styleMode
  try {
    const prompt = isLiteral ? undefined : chosenPrompt()
    // A prompt of nothing but spaces is reported as absent with length 0, though it is still
    // passed on as prompt. Otherwise the length is that of the untrimmed text.
    const clientPromptPresent = Boolean(prompt?.trim())
    const clientPromptLength = clientPromptPresent ? prompt?.length : 0
    // The same id goes into the log line and the request, so the two can be matched.
    const clientRequestId = createCloudDebugRequestId()
    console.log('CLOUD CLIENT PAYLOAD', {
      reqId: clientRequestId,
      style: styleMode ?? 'default',
      agent: agentMode,
      lang: language,
      rawPrompt,
      promptPresent: clientPromptPresent,
      promptLen: clientPromptLength,
    })
    const request = {
      duration: durationSeconds,
      language,
      styleMode,
      agentMode,
      rawPrompt,
      prompt,
      clientPromptPresent,
      clientPromptLength,
      clientRequestId,
      usageContext,
    }
    const { text = '', usage = null, modelUsed } = await transcribeWithSupabase(recording, request)
    const transcript = { text, usage, modelUsed: modelUsed || circumstances.model }
    // Managed usage is entered under a fixed key of its own, apart from the figures of the user's
    // keys.
    recordTranscriptionUsage({ ...transcript, apiKey: MANAGED_CLOUD_KEY, durationSeconds, namespace })
    return reportText(text)
  } catch (error) {
    console.error('Cloud transcription failed:', error)
    const { code, status, message } = readError(error)
    // Callers always see the same message and find the particulars beside it. Code and status are
    // added only when known, so neither appears as an undefined property, and an empty message
    // becomes null in details.
    throw errorWith('CLOUD_TRANSCRIPTION_FAILED', {
      cause: error,
      ...(code !== undefined && { code }),
      ...(status !== undefined && { status }),
      details: message || null,
    })
  }
}

/**
 * The time and up to six random characters, both in base 36; slice(2, 8) skips the leading "0.".
 * It is enough to tell log entries apart but does not guarantee uniqueness.
 */
const createCloudDebugRequestId = () => `cld-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}`

async function transcribeWithOwnKey(recording: Blob, circumstances: Circumstances): Promise<string> {
  const provider = getByokProvider()
  const apiKey = provider === 'gemini' ? getGeminiApiKey() : getActiveApiKey()
  // Checked before the try block, so a missing key is logged as a blocked attempt and not as a
  // failed transcription.
  if (!apiKey) {
    void logAnalyticsEvent('byok_missing_key_blocked', { provider, source: 'transcription' })
    throw createError('API_KEY_MISSING')
  }

  const { durationSeconds, namespace } = circumstances
  const startedAt = performance.now()
  // Measured afresh at each call. With OpenAI the time therefore includes the translation.
  const latency = () => Math.round(performance.now() - startedAt)
  try {
    const transcript =
      provider === 'gemini'
        ? await askGemini(recording, circumstances)
        : await askOpenAi(recording, circumstances, apiKey)
    recordTranscriptionUsage({ ...transcript, apiKey, provider, durationSeconds, namespace, latencyMs: latency() })
    return reportText(transcript.text)
  } catch (error) {
    reportFailure(provider, error, circumstances, latency())
    // Unlike the cloud path, this one rethrows the vendor's error unchanged.
    throw error
  }
}

/** A question to Ask stays in the language in which it was asked. */
const targetLanguage = ({ rawPrompt, language }: Circumstances) => (rawPrompt ? undefined : translationTarget(language))

/**
 * Transcribes, applies the prompt and translates in one request. rawPrompt is not passed on; it
 * acts only through the language, which becomes "auto" so that nothing is translated.
 */
function askGemini(recording: Blob, circumstances: Circumstances): Promise<OwnKeyTranscript> {
  const { styleMode, agentMode, skipActivePrompt } = circumstances
  const language = targetLanguage(circumstances) ?? 'auto'
  const prompt = agentMode || skipActivePrompt ? undefined : chosenPrompt()
  return transcribeWithGemini(recording, { styleMode, language, agentMode, prompt })
}

/**
 * Takes up to two requests, transcription and then translation. If the second fails, the error
 * goes to the caller and the transcript is dropped. The chosen prompt and the style are not used
 * on this path.
 */
async function askOpenAi(recording: Blob, circumstances: Circumstances, apiKey: string) {
  const client = await getCachedOpenAIClient(apiKey)
  const transcript = await createTranscription(client, toUploadFile(recording), {
    prompt: GPT_TRANSCRIBE_CLEANUP_PROMPT,
  })
  const target = targetLanguage(circumstances)
  // The length check is needed because every() is true for an empty list, which would pass off a
  // text of unknown language as already translated.
  const isInTarget = transcript.languages?.length && transcript.languages.every(({ code }) => code === target)
  if (!target || !transcript.text || isInTarget) return transcript
  // Ten minutes of speech take far longer to translate than a sentence.
  const timeout = 15_000 + 10 * transcript.text.length
  // For 1,000 characters the timeout comes to 15,000 + 10,000 = 25,000 milliseconds. Only the text
  // is replaced; the other fields of the transcript are kept.
  return { ...transcript, text: await translateText(hurry(client, timeout), transcript.text, target) }
}

function reportFailure(
  provider: ByokProvider,
  error: unknown,
  { model, durationSeconds, namespace }: Circumstances,
  latencyMs: number,
): void {
  const isGemini = provider === 'gemini'
  console.error(isGemini ? 'Error transcribing audio with Gemini:' : 'Error transcribing audio:', error)
  // The console entry above is written in any case, but the usage record is skipped if the account
  // has changed since the recording was handed over.
  if (namespace !== getStorageNamespace()) return
  // Not awaited, so the caller gets the original error without waiting for the record to be sent.
  void logByokUsage({
    provider,
    model: isGemini ? 'gemini' : model,
    durationSeconds,
    usageKind: 'error',
    status: 'failed',
    errorCode: errorCode(error) || `byok-${provider}-transcription-failed`,
    latencyMs: isGemini ? latencyMs : null,
  })
}

/**
 * Logs the length alone, which keeps the spoken words out of the console.
 */
function reportText(text: string): string {
  console.log('Transcription completed', { length: text.length })
  return text
}
