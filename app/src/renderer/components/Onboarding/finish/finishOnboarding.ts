import { saveFirstName } from '../../../../services/account/userFirstName'
import { getProviderMode, serviceModeToProviderMode, setProviderMode } from '../../../../services/providers'
import { getLanguageHints } from '../../../../services/settings/languageSettings'
import { sendSettingsUpdate } from '../../../../services/settings/setting'
import type { UserProfile } from '../../../../shared/userProfile'
import { handleProfileUpdate } from '../../../runtime/accountProfile'
import type { OnboardingExercise } from '../onboardingViews'
import type { FirstName } from '../useFirstName'
import { recordEvent, type Track } from '../useOnboardingAnalytics'

interface Outcome {
  profile: UserProfile
  completed: OnboardingExercise[]
  firstName: FirstName
  accessibilityConfirmed: boolean
  track: Track
}

/** Completes a new user's profile, which makes the pages take over. Throws when the profile cannot be written. */
export async function finishOnboarding({ profile, completed, firstName, accessibilityConfirmed, track }: Outcome) {
  const now = new Date().toISOString()
  const serviceMode = profile.service_mode || profile.provider_choice || 'cloud-managed'

  if (firstName.isKept) saveFirstName(firstName.known)
  track('onboarding_finished', {
    completed_tabs: completed,
    completed_tabs_count: completed.length,
    name_source: firstName.source,
    name_kept: firstName.isKept,
    language_hint_count: getLanguageHints().length,
  })
  // Opened again from the settings, it must not change the account or the service mode.
  if (profile.onboarding_completed_at) return

  await handleProfileUpdate({
    service_mode: serviceMode,
    provider_choice: profile.provider_choice || serviceMode,
    region_preference: profile.region_preference || 'eu',
    tos_accepted_at: profile.tos_accepted_at || now,
    privacy_accepted_at: profile.privacy_accepted_at || now,
    onboarding_completed_at: now,
  })

  // Local mode is a choice of this device. Leaving it here would send audio away without the user's consent.
  const mode = getProviderMode() === 'local' ? 'local' : (serviceModeToProviderMode(serviceMode) ?? 'cloud')
  setProviderMode(mode)
  sendSettingsUpdate('providerMode', mode)
  recordEvent('onboarding_completed', {
    service_mode: serviceMode,
    provider_mode: mode,
    completed_tabs_count: completed.length,
    accessibility_confirmed: accessibilityConfirmed,
  })
}
