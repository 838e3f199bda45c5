/*
 * Lets the user choose a microphone, refresh the list, open the system's settings and check the
 * input level. The device list and the level preview come from two hooks, while the preferred
 * device belongs to the caller. A choice by hand and the automatic replacement of a missing device
 * both go through `choose`, which moves a running preview along and then reports the device.
 * Errors of both hooks share one alert.
 */
import { RefreshCw, TriangleAlert } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { useTranslation } from 'react-i18next'
import type { MicrophoneDevice } from '../../../../services/settings'
import { Alert } from '../../../components/ui/Alert'
import { Button } from '../../../components/ui/Button'
import { Label } from '../../../components/ui/Label'
import { Progress } from '../../../components/ui/Progress'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../../components/ui/Select'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { useAudioInputDevices } from '../../../hooks/useAudioInputDevices'
import { PREVIEW_SECONDS, useMicrophoneLevelPreview } from '../../../hooks/useMicrophoneLevelPreview'
import { uiLocale } from '../../../i18n/uiLocale'
import { SettingsGroupCard } from '../SettingsGroupCard'

/** Never stored: it stands for no preferred device. */
const SYSTEM_DEFAULT_DEVICE_ID = '__system_default__'

interface MicrophoneDeviceSectionProps {
  /**
   * Null means that the system default is used.
   */
  preferredDevice: MicrophoneDevice | null
  onPreferredDeviceChange: (device: MicrophoneDevice | null) => void
  /** Further rows at the end of the card. */
  children?: ReactNode
}

export function MicrophoneDeviceSection({
  preferredDevice,
  onPreferredDeviceChange,
  children,
}: MicrophoneDeviceSectionProps) {
  const { t } = useTranslation('settings', { keyPrefix: 'audio.mic' })
  const { devices, isRefreshing, errorCode: listErrorCode, refresh } = useAudioInputDevices()
  // `inputLevel` is on a scale of 100: a level of 42 goes to the bar as it is and is divided to
  // 0.42 for the percent format.
  const { isPreviewing, inputLevel, previewErrorCode, startPreview, releasePreview } = useMicrophoneLevelPreview()
  // An error of the preview wins over one of the list, as there is a single alert.
  const errorCode = previewErrorCode ?? listErrorCode
  // Either refusal turns the system button from the audio settings to the microphone permissions,
  // where the user can do something about it.
  const isRefused = errorCode === 'permissionDeniedLevels' || errorCode === 'permissionDeniedNames'

  // Without permission the browser lists devices without ids, and those cannot be chosen.
  const choices = devices.filter(({ deviceId }) => deviceId)
  // An empty stored id becomes undefined here and so counts as no preference: the select shows the
  // system default, and the preview starts without a device id.
  const preferredId = preferredDevice?.deviceId || undefined

  function choose(id: string) {
    // The id of the system default matches no device, so choosing it yields null without a case of
    // its own.
    const device = choices.find(({ deviceId }) => deviceId === id) ?? null
    // Restarts the preview on the new device; otherwise the level would still be that of the
    // previous one. For the system default the id is undefined.
    if (isPreviewing) void startPreview(device?.deviceId)
    onPreferredDeviceChange(device)
  }

  // This is also true while the list is empty, for instance when missing permission leaves no
  // usable ids. The select then shows its placeholder.
  const isUnplugged = preferredId && !choices.some(({ deviceId }) => deviceId === preferredId)
  // With 'b' preferred and 'a' and 'c' present, 'a' takes over. With no choices this stays
  // undefined, so an empty list does not overwrite the preference.
  const replacementId = isUnplugged ? choices[0]?.deviceId : undefined
  // The effect event sees the latest `choices` and `isPreviewing` without making them
  // dependencies, so the effect does not run again whenever the preview starts or stops.
  const replace = useEffectEvent(choose)
  // Once the caller passes the replacement back as the preferred device, `replacementId` is
  // undefined again and the effect comes to rest.
  useEffect(() => {
    if (replacementId) replace(replacementId)
  }, [replacementId])

  return (
    <SettingsGroupCard title={t('title')}>
      <div className="grid gap-2.5">
        <Label htmlFor="microphone-device">{t('inputDevice')}</Label>
        <div className="flex flex-wrap items-center gap-2">
          <Select value={isUnplugged ? '' : (preferredId ?? SYSTEM_DEFAULT_DEVICE_ID)} onValueChange={choose}>
            <SelectTrigger id="microphone-device" className="min-w-0 grow basis-56">
              <SelectValue placeholder={t('selectPlaceholder')} />
            </SelectTrigger>
            <SelectContent>
              <SelectItem value={SYSTEM_DEFAULT_DEVICE_ID}>{t('systemDefaultInput')}</SelectItem>
              {choices.map(({ deviceId, label }, index) => (
                <SelectItem key={deviceId} value={deviceId}>
                  {label || t('fallbackDeviceLabel', { index: index + 1 })}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
          <Button variant="outline" aria-busy={isRefreshing} disabled={isRefreshing} onClick={refresh}>
            <RefreshCw className={isRefreshing ? 'motion-safe:animate-spin' : undefined} />
            {t(isRefreshing ? 'refreshing' : 'refresh')}
          </Button>
          <Button
            variant="outline"
            onClick={() => openSystemSettings(isRefused ? 'openSystemMicrophoneSettings' : 'openSystemAudioSettings')}
          >
            {t(isRefused ? 'systemPermissionsButton' : 'systemAudioButton')}
          </Button>
        </div>
        {errorCode && (
          <Alert variant="destructive">
            <TriangleAlert />
            <p>{t(`errors.${errorCode}`)}</p>
          </Alert>
        )}
      </div>

      <div className="grid gap-3">
        <SettingsRow
          label={t('liveInputLevel')}
          description={isPreviewing ? t('liveInputHelpActive', { seconds: PREVIEW_SECONDS }) : t('liveInputHelpIdle')}
        >
          <Button
            variant="outline"
            size="sm"
            onClick={() => (isPreviewing ? releasePreview() : startPreview(preferredId))}
          >
            {t(isPreviewing ? 'checkStop' : 'checkStart')}
          </Button>
        </SettingsRow>
        <div className="flex items-center gap-4">
          <Progress aria-label={t('liveInputLevel')} value={inputLevel} indicatorClassName="duration-75" />
          <span className="w-10 shrink-0 text-right text-muted tabular-nums">
            {(inputLevel / 100).toLocaleString(uiLocale(), { style: 'percent' })}
          </span>
        </div>
      </div>
      {children}
    </SettingsGroupCard>
  )
}

/**
 * Handles both ways to fail, a rejected call and an answer without success, by logging them. The
 * click handler can therefore drop the promise.
 */
async function openSystemSettings(request: 'openSystemAudioSettings' | 'openSystemMicrophoneSettings'): Promise<void> {
  try {
    const outcome = await window.desktopAPI[request]()
    if (!outcome.success) console.warn(`SettingsForm: ${request} returned non-success`, outcome.error)
  } catch (error) {
    console.error(`SettingsForm: ${request} failed`, error)
  }
}
