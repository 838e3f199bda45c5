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

/** A stored address counts only on one of the configured hosts, since the token and the audio go there. */
export function getAssemblyAiLiveEndpoint(): string {
  const { eu, global } = liveSpeechAddresses.assemblyAi
  const chosen = deviceValue('vudedir_assemblyai_live_endpoint')
  const originOf = (address: string) => (URL.canParse(address) ? new URL(address).origin : undefined)
  return [eu, global].map(originOf).includes(originOf(chosen)) ? chosen : eu
}

export function getAssemblyAiLiveSampleRate(): number {
  const rate = Number(deviceValue('vudedir_assemblyai_live_sample_rate'))
  return Number.isFinite(rate) && rate > 0 ? rate : 16_000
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
