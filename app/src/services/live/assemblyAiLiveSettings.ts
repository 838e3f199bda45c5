/** Settings for AssemblyAI's live service and for the cleanup of live transcripts. */
import { liveSpeechAddresses } from '../../shared/serviceAddresses'
import { oneOf } from '../settings/setting'
import { developmentValue, deviceValue } from './deviceValues'

/** The silence durations that end a turn. */
const ASSEMBLY_AI_ENDPOINTING_PRESETS = {
  fast: { label: 'FAST', minTurnSilenceMs: 100, maxTurnSilenceMs: 1000 },
  balanced: { label: 'BALANCED', minTurnSilenceMs: 400, maxTurnSilenceMs: 2000 },
  patient: { label: 'PATIENT', minTurnSilenceMs: 800, maxTurnSilenceMs: 4000 },
}

/** A stored address is accepted only on a configured host, because the token and the audio are sent there. */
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

/** Empty when the model is chosen from the expected languages. */
export function getAssemblyAiSpeechModelOverride(): string {
  const slug = developmentValue('vudedir_assemblyai_speech_model')
  return /^[a-z\d]([a-z\d._-]{0,62}[a-z\d])?$/.test(slug) ? slug : ''
}

export const getAssemblyAiSpeechMode = () =>
  oneOf(['min_latency', 'balanced'])(developmentValue('vudedir_assemblyai_speech_mode')) ?? 'min_latency'

export const getAssemblyAiEndpointingPreset = () =>
  oneOf(['fast', 'balanced', 'patient'])(developmentValue('vudedir_assemblyai_live_endpointing_preset')) ?? 'fast'

export const getAssemblyAiEndpointingConfig = () => ASSEMBLY_AI_ENDPOINTING_PRESETS[getAssemblyAiEndpointingPreset()]

/** Applies to every live provider. "auto" decides per transcript. */
export function getAssemblyAiLiveCleanupPolicy(): 'auto' | 'always' | 'never' {
  const chosen = oneOf(['auto', 'always', 'never'])(developmentValue('vudedir_assemblyai_live_cleanup_policy'))
  return chosen ?? (developmentValue('vudedir_assemblyai_live_cleanup_enabled') === '0' ? 'never' : 'auto')
}
