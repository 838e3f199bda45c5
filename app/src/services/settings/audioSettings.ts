/*
 * Keeps two audio choices for each account: the volume of the cues and the preferred microphone.
 * Choosing and clearing a microphone share one save function, so listeners get the same event for
 * both and must read the new value themselves.
 */
import { raise } from '../windowEvents'
import { setting } from './setting'

export const DEFAULT_SOUND_VOLUME = 0.25

/** How loud the start and stop cues are, from 0 to 1. */
export const { get: getSoundVolume, save: saveSoundVolume } = setting({
  key: 'sound_volume',
  scope: 'account',
  stored: 'json',
  fallback: DEFAULT_SOUND_VOLUME,
  read: (stored) => (typeof stored === 'number' ? stored : undefined),
})

export interface MicrophoneDevice {
  deviceId: string
  label: string
  groupId: string
}

export interface PreferredMicrophoneDevice extends MicrophoneDevice {
  lastUpdated: number
}

const preferredDevice = setting<PreferredMicrophoneDevice | null>({
  key: 'preferred_microphone_device_v1',
  scope: 'account',
  stored: 'json',
  fallback: null,
  // The cast checks nothing at run time. Only deviceId is verified here; label and groupId are
  // taken as stored.
  read(stored) {
    const device = stored as PreferredMicrophoneDevice | null
    return typeof device?.deviceId === 'string' ? device : null
  },
})
export const getPreferredMicrophoneDevice = preferredDevice.get
/**
 * An empty deviceId also counts as no preference.
 */
export const getPreferredMicrophoneDeviceId = () => getPreferredMicrophoneDevice()?.deviceId || null

const text = (value: unknown) => (typeof value === 'string' ? value : '')

export function savePreferredMicrophoneDevice(device?: MicrophoneDevice | null): void {
  // Null and undefined pass through unchanged, which is how the preference is cleared.
  preferredDevice.save(
    device && {
      deviceId: text(device.deviceId),
      label: text(device.label),
      groupId: text(device.groupId),
      lastUpdated: Date.now(),
    },
  )
  raise('vudedir-preferred-microphone-changed')
}

export const clearPreferredMicrophoneDevice = () => savePreferredMicrophoneDevice(null)
