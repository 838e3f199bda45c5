/** AssemblyAI's live service, and when a live transcript is cleaned up. */
import { liveSpeechAddresses } from '../../shared/serviceAddresses'
import { oneOf } from '../settings/setting'
import { developmentValue, deviceValue } from './deviceValues'

/** The silences that end a turn. */
export const ASSEMBLY_AI_ENDPOINTING_PRESETS = {
  fast: { label: 'FAST', minTurnSilenceMs: 100, maxTurnSilenceMs: 1000 },
  balanced: { label: 'BALANCED', minTurnSilenceMs: 400, maxTurnSilenceMs: 2000 },
  patient: { label: 'PATIENT', minTurnSilenceMs: 800, maxTurnSilenceMs: 4000 },
}

export function getAssemblyAiLiveEndpoint(): string {
  const chosen = deviceValue('vudedir_assemblyai_live_endpoint')
  return /^wss:\/\/streaming\./i.test(chosen) ? chosen : liveSpeechAddresses.assemblyAi.eu
}

/** Empty when the expected languages choose the model. */
export function getAssemblyAiSpeechModelOverride(): string {
  const slug = developmentValue('vudedir_assemblyai_speech_model')
  return /^[a-z\d]([a-z\d._-]{0,62}[a-z\d])?$/.test(slug) ? slug : ''
}

export const getAssemblyAiSpeechMode = () =>
  oneOf(['min_latency', 'balanced'])(developmentValue('vudedir_assemblyai_speech_mode')) ?? 'min_latency'

export const getAssemblyAiEndpointingPreset = () =>
  oneOf(['fast', 'balanced', 'patient'])(developmentValue('vudedir_assemblyai_live_endpointing_preset')) ?? 'fast'

export const getAssemblyAiEndpointingConfig = () => ASSEMBLY_AI_ENDPOINTING_PRESETS[getAssemblyAiEndpointingPreset()]

/** For every live provider: "auto" lets the transcript decide. */
export function getAssemblyAiLiveCleanupPolicy(): 'auto' | 'always' | 'never' {
  const chosen = oneOf(['auto', 'always', 'never'])(developmentValue('vudedir_assemblyai_live_cleanup_policy'))
  return chosen ?? (developmentValue('vudedir_assemblyai_live_cleanup_enabled') === '0' ? 'never' : 'auto')
}
