/*
 * Chooses how long a silence must last before Gladia ends an utterance; the limits are the same
 * for each preset.
 */
import { oneOf } from '../../settings/setting'
import { developmentValue } from '../deviceValues'

const limits = { maximumDurationWithoutEndpointingSeconds: 5, speechThreshold: 0.8 }

/** The silence duration that ends an utterance. */
const GLADIA_ENDPOINTING_PRESETS = {
  fast: { label: 'FAST', endpointingSeconds: 0.15, ...limits },
  balanced: { label: 'BALANCED', endpointingSeconds: 0.3, ...limits },
  patient: { label: 'PATIENT', endpointingSeconds: 0.5, ...limits },
}

/**
 * Without an accepted override this gives 'balanced', so 0.3 seconds of silence.
 */
const getGladiaEndpointingPreset = () =>
  oneOf(['fast', 'balanced', 'patient'])(developmentValue('vudedir_gladia_endpointing_preset')) ?? 'balanced'

export const getGladiaEndpointingConfig = () => GLADIA_ENDPOINTING_PRESETS[getGladiaEndpointingPreset()]
