import { onOff, setting } from './setting'

/** The main process lowers the system's volume to this while a recording runs. */
export const DUCKING_VOLUME_PERCENTAGE = 10
export const DEFAULT_AUDIO_DUCKING_ENABLED = false

export const { get: getAudioDuckingEnabled, save: saveAudioDuckingEnabled } = setting<boolean>({
  key: 'audioDuckingEnabled',
  scope: 'device',
  stored: 'json',
  fallback: DEFAULT_AUDIO_DUCKING_ENABLED,
  ...onOff,
})
