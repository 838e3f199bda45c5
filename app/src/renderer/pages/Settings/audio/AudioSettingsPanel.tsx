/*
 * Lays out the audio settings: sound volume and lowering of system volume in one card, the
 * microphone with its warm stream switch in another. Values come from the settings form, and each
 * control hands back the one field it changed.
 */
import { useTranslation } from 'react-i18next'
import { getWarmMicrophoneIdleMs, savePreferredMicrophoneDevice } from '../../../../services/settings'
import { SettingsGroupCard } from '../SettingsGroupCard'
import { SwitchRow } from '../SwitchRow'
import type { SettingsForm } from '../useSettingsForm'
import { MicrophoneDeviceSection } from './MicrophoneDeviceSection'
import { VolumeControl } from './VolumeControl'

/**
 * The warm stream text names the idle time in whole minutes: 300,000 ms reads as 5, and 90,000 ms,
 * or 1.5 minutes, is rounded to 2.
 */
export function AudioSettingsPanel({ values, change }: SettingsForm) {
  const { t } = useTranslation('settings', { keyPrefix: 'audio' })
  return (
    <>
      <SettingsGroupCard title={t('sound.title')}>
        <VolumeControl volume={values.soundVolume} onChange={(soundVolume) => change({ soundVolume })} />
        <SwitchRow
          id="audio-ducking"
          label={t('sound.lowerSystemVolumeLabel')}
          description={t('sound.lowerSystemVolumeDesc')}
          checked={values.audioDuckingEnabled}
          onChange={(audioDuckingEnabled) => change({ audioDuckingEnabled })}
        />
      </SettingsGroupCard>
      <MicrophoneDeviceSection
        preferredDevice={values.preferredMicrophoneDevice}
        onPreferredDeviceChange={(preferredMicrophoneDevice) => {
          // The device is saved directly as well as passed to the form, so the stored choice does
          // not depend on when the form saves. Null, for the system default, takes the same path.
          savePreferredMicrophoneDevice(preferredMicrophoneDevice)
          change({ preferredMicrophoneDevice })
        }}
      >
        <SwitchRow
          id="warm-microphone"
          label={t('mic.warmStreamLabel')}
          description={t('mic.warmStreamDesc', { count: Math.round(getWarmMicrophoneIdleMs() / 60_000) })}
          checked={values.warmMicrophoneEnabled}
          onChange={(warmMicrophoneEnabled) => change({ warmMicrophoneEnabled })}
        />
      </MicrophoneDeviceSection>
    </>
  )
}
