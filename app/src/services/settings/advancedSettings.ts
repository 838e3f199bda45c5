/** The provider and the models used for transcription and text processing. */
import { chooseOwnKeyModel, findOwnKeyModel } from '../../shared/ownKeyModels'
import { isCloudProviderMode } from '../providers'
import { oneOf, setting, someText } from './setting'

export const BYOK_PROVIDERS = { OPENAI: 'openai', GEMINI: 'gemini' } as const
export type ByokProvider = (typeof BYOK_PROVIDERS)[keyof typeof BYOK_PROVIDERS]

export const DEFAULT_BYOK_PROVIDER: ByokProvider = 'openai'
export const DEFAULT_FILE_TRANSCRIPTION_SOURCE_LANGUAGE = 'auto'

/** These ids name the managed cloud's two modes; whatever models it uses, they stay. */
export const CLOUD_TRANSCRIPTION_MODES = ['whisper-1', 'gpt-4o-mini-transcribe'] as const
const DEFAULT_CLOUD_MODE: (typeof CLOUD_TRANSCRIPTION_MODES)[number] = 'gpt-4o-mini-transcribe'

/** The provider that the user's own key belongs to. */
export const { get: getByokProvider, save: saveByokProvider } = setting<ByokProvider>({
  key: 'byok_provider',
  scope: 'account',
  stored: 'text',
  fallback: DEFAULT_BYOK_PROVIDER,
  read: oneOf(Object.values(BYOK_PROVIDERS)),
  relayAs: 'byokProvider',
})

/** The OpenAI model that applies prompts, translates and answers. */
export const { get: getPreferredGptModel, save: savePreferredGptModel } = setting({
  key: 'preferred_gpt_model',
  scope: 'account',
  stored: 'text',
  fallback: chooseOwnKeyModel('openai', 'write'),
  read: (id) => chooseOwnKeyModel('openai', 'write', id),
  keep: (id) => findOwnKeyModel('write', id)?.id,
})

const readSpeechModel = (id: unknown) => (findOwnKeyModel('transcribe', id) ? String(id) : undefined)
const readCloudMode = oneOf(CLOUD_TRANSCRIPTION_MODES)

const whisperModel = setting<string>({
  key: 'preferred_whisper_model',
  scope: 'account',
  stored: 'text',
  fallback: DEFAULT_CLOUD_MODE,
  read: readSpeechModel,
  keep: readSpeechModel,
  relayAs: 'preferredWhisperModel',
})
export const savePreferredWhisperModel = whisperModel.save

/**
 * One of the cloud's modes in Cloud mode, where any other stored value is overwritten with the default. Otherwise a model of
 * the user's provider.
 */
export function getPreferredWhisperModel(): string {
  const stored = whisperModel.get()
  if (!isCloudProviderMode()) return chooseOwnKeyModel(getByokProvider(), 'transcribe', stored)
  return readCloudMode(stored) ?? whisperModel.save(DEFAULT_CLOUD_MODE, { broadcast: false })
}

export const { get: getFileTranscriptionSourceLanguage, save: saveFileTranscriptionSourceLanguage } = setting({
  key: 'file_transcription_source_language',
  scope: 'account',
  stored: 'text',
  fallback: DEFAULT_FILE_TRANSCRIPTION_SOURCE_LANGUAGE,
  read: someText,
})
