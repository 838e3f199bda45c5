/** The steps of a switch to each service mode. Every switch runs inside `runServiceModeSwitch`. */
import i18next from 'i18next'
import { SERVICE_MODE_PROFILE_VALUES, writeServiceMode } from '../../../services/account/serviceModeInProfile'
import { logAnalyticsEvent } from '../../../services/analytics'
import { getProviderMode, setProviderMode } from '../../../services/providers'
import { hasUserProvidedApiKey, hasUserProvidedGeminiApiKey } from '../../../services/settings'
import { setPreferredRegion } from '../../../services/settings/cloudSettings'
import { sendSettingsUpdate } from '../../../services/settings/setting'
import { createError } from '../../../shared/errors'
import type { ProviderMode } from '../../../shared/providerMode'

export const DICTATION_BUSY = 'DICTATION_BUSY'

/** Runs the step under the main process's claim, during which no recording can start. Throws `DICTATION_BUSY` when refused. */
export async function runServiceModeSwitch(isDictationBusy: () => boolean, step: () => unknown): Promise<void> {
  const refusal = () => createError(DICTATION_BUSY, i18next.t('providers:page.dictationBusy'))
  if (isDictationBusy() || !(await window.desktopAPI.beginServiceModeSwitch())) throw refusal()
  try {
    // A recording may have started and ended while the claim was pending.
    if (isDictationBusy()) throw refusal()
    await step()
  } finally {
    window.desktopAPI.endServiceModeSwitch()
  }
}

/** The profile comes first: without its region and acceptance the mode stays as it is. */
export async function enterCloudMode(region: string, acceptedAt?: string): Promise<void> {
  const change = describeChange('cloud')
  await writeServiceMode('cloud', {
    region_preference: region,
    ...(acceptedAt && { tos_accepted_at: acceptedAt, privacy_accepted_at: acceptedAt }),
  })
  setPreferredRegion(region)
  sendSettingsUpdate('data_routing_preference', region)
  if (acceptedAt) {
    sendSettingsUpdate('terms_accepted', acceptedAt)
    sendSettingsUpdate('privacy_accepted', acceptedAt)
  }
  void logAnalyticsEvent('service_mode_changed', { ...change, region })
  activate('cloud')
}

/** Completes without a key, and also when the profile cannot be written now. */
export async function enterOwnKeyMode(): Promise<void> {
  const hasKey = hasUserProvidedApiKey() || hasUserProvidedGeminiApiKey()
  const change = { ...describeChange('bring-your-key'), has_byok_key: hasKey }
  void logAnalyticsEvent('byok_mode_selected', change)
  if (!hasKey) {
    const { source, old_provider_mode } = change
    void logAnalyticsEvent('byok_missing_key_blocked', { source, old_provider_mode })
  }
  activate('bring-your-key')
  try {
    await writeServiceMode('bring-your-key')
  } catch (error) {
    console.error('Failed to persist service mode selection:', error)
  }
  void logAnalyticsEvent('service_mode_changed', change)
}

/** Local mode is a choice of this device, so the profile is not written. */
export function enterLocalMode(): void {
  void logAnalyticsEvent('service_mode_changed', describeChange('local'))
  activate('local')
}

function activate(mode: ProviderMode): void {
  setProviderMode(mode)
  sendSettingsUpdate('providerMode', mode)
}

function describeChange(mode: ProviderMode) {
  const before = getProviderMode()
  return {
    source: 'providers_page',
    old_provider_mode: before,
    new_provider_mode: mode,
    old_service_mode: SERVICE_MODE_PROFILE_VALUES[before],
    new_service_mode: SERVICE_MODE_PROFILE_VALUES[mode],
  }
}
