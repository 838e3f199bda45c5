/** The live provider for Cloud mode: Soniox, unless a development build selects another. */
import type { LiveProviderId } from '../../shared/liveTranscription'
import { IS_DEVELOPMENT_RUNTIME } from '../config'
import { isCloudProviderMode } from '../providers'
import { oneOf } from '../settings/setting'
import { developmentValue, deviceValue } from './deviceValues'

const LIVE_TRANSCRIPTION_PROVIDERS = {
  ASSEMBLY_AI: 'assemblyai',
  DEEPGRAM: 'deepgram',
  SONIOX: 'soniox',
  GLADIA: 'gladia',
  WHISPER_LIVE_KIT: 'whisperlivekit',
  AWS_TRANSCRIBE: 'aws',
  GEMINI_TRANSCRIBE: 'gemini',
  /** The on-device provider. It is selected by the service mode, never by this setting. */
  LOCAL: 'local',
} as const satisfies Record<string, LiveProviderId>

const { LOCAL: _, ...cloudProviders } = LIVE_TRANSCRIPTION_PROVIDERS
const readCloudProvider = oneOf(Object.values(cloudProviders))

const isLiveTranscriptionEnabled = (): boolean =>
  isCloudProviderMode() && (!IS_DEVELOPMENT_RUNTIME || deviceValue('vudedir_assemblyai_live_enabled') === '1')

export const getLiveTranscriptionProvider = () =>
  readCloudProvider(developmentValue('vudedir_live_transcription_provider')) ?? cloudProviders.SONIOX

/** Null when recordings are transcribed in batch. */
export const getActiveLiveTranscriptionProvider = () =>
  isLiveTranscriptionEnabled() ? getLiveTranscriptionProvider() : null
