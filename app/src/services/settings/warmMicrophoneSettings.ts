/** A microphone that stays open for a while after a dictation, so that the next one starts at once. */

import { raise } from '../windowEvents'
import { setting } from './setting'

const thisPlatform = () => navigator.platform || navigator.userAgent

/** Off on Windows. Matches full names only, because "darwin" also contains "win". */
export const getDefaultWarmMicrophoneEnabled = (platform = thisPlatform()) => !/win32|win64|windows/i.test(platform)

export const getWarmMicrophoneIdleMs = () => (/mac/i.test(thisPlatform()) ? 60_000 : 300_000)

const warmMicrophone = setting<boolean | undefined>({
  key: 'warmMicrophoneEnabled',
  scope: 'device',
  stored: 'json',
  fallback: undefined,
  read: (stored) => (stored === null ? undefined : Boolean(stored)),
  keep: Boolean,
})
export const getWarmMicrophoneEnabled = () => warmMicrophone.get() ?? getDefaultWarmMicrophoneEnabled()

export function saveWarmMicrophoneEnabled(value: boolean): void {
  const enabled = Boolean(warmMicrophone.save(value))
  raise('vudedir-warm-microphone-setting-changed', { enabled })
}
