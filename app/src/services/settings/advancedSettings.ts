/** The provider and the models used for transcription and text processing. */
import { TEXT_MODELS, type TextModel, TRANSCRIPTION_MODELS, type TranscriptionModel } from '../../shared/ownKeyModels'
import { isCloudProviderMode } from '../providers'
import { oneOf, setting, someText } from './setting'

export const BYOK_PROVIDERS = { OPENAI: 'openai', GEMINI: 'gemini' } as const
export type ByokProvider = (typeof BYOK_PROVIDERS)[keyof typeof BYOK_PROVIDERS]

export const DEFAULT_BYOK_PROVIDER: ByokProvider = 'openai'
export const DEFAULT_GPT_MODEL: TextModel = 'gpt-4.1-mini'
export const DEFAULT_WHISPER_MODEL: TranscriptionModel = 'gpt-4o-mini-transcribe'
export const DEFAULT_FILE_TRANSCRIPTION_SOURCE_LANGUAGE = 'auto'

/** The provider that the user's own key belongs to. */
export const { get: getByokProvider, save: saveByokProvider } = setting<ByokProvider>({
  key: 'byok_provider',
  scope: 'account',
  stored: 'text',
  fallback: DEFAULT_BYOK_PROVIDER,
  read: oneOf(Object.values(BYOK_PROVIDERS)),
  relayAs: 'byokProvider',
})

export const { get: getPreferredGptModel, save: savePreferredGptModel } = setting<TextModel>({
  key: 'preferred_gpt_model',
  scope: 'account',
  stored: 'text',
  fallback: DEFAULT_GPT_MODEL,
  read: oneOf(TEXT_MODELS),
  keep: oneOf(TEXT_MODELS),
})

const readWhisperModel = oneOf(TRANSCRIPTION_MODELS.map(({ id }) => id))

const whisperModel = setting<TranscriptionModel>({
  key: 'preferred_whisper_model',
  scope: 'account',
  stored: 'text',
  fallback: DEFAULT_WHISPER_MODEL,
  read: readWhisperModel,
  keep(given) {
    const model = readWhisperModel(given)
    return model === 'gpt-4o-transcribe' && isCloudProviderMode() ? DEFAULT_WHISPER_MODEL : model
  },
  relayAs: 'preferredWhisperModel',
})
export const savePreferredWhisperModel = whisperModel.save

/** In Cloud mode, a stored model that the cloud does not offer is overwritten with the default. */
export function getPreferredWhisperModel(): TranscriptionModel {
  const model = whisperModel.get()
  const isOffered = TRANSCRIPTION_MODELS.some(({ id, isOfferedInCloud }) => id === model && isOfferedInCloud)
  if (isOffered || !isCloudProviderMode()) return model
  return whisperModel.save(DEFAULT_WHISPER_MODEL, { broadcast: false })
}

export const { get: getFileTranscriptionSourceLanguage, save: saveFileTranscriptionSourceLanguage } = setting({
  key: 'file_transcription_source_language',
  scope: 'account',
  stored: 'text',
  fallback: DEFAULT_FILE_TRANSCRIPTION_SOURCE_LANGUAGE,
  read: someText,
})
