import { useState } from 'react'
import { useLocation } from 'react-router'
import { readDeviceProfile } from '../../services/account/deviceProfile'
import { useAuthController } from './useAuthController'

/** Opens the onboarding again, on this computer only. Any other path leaves it. */
export const ONBOARDING_PATH = '/onboarding'

/** What fills the main window. */
export function useMainScreen(): 'loading' | 'sign-in' | 'onboarding' | 'pages' {
  const { authState, profile, isProfileLoading } = useAuthController()
  const { status } = authState
  const isReopened = useLocation().pathname === ONBOARDING_PATH
  // Home must not flash up before an onboarding, but a returning user should not wait for the profile either.
  const [mayBeNew, setMayBeNew] = useState(quitDuringOnboarding)

  if (status === 'loading' || status === 'verifying') return 'loading'
  if (status !== 'authenticated' && status !== 'device') {
    if (!mayBeNew) setMayBeNew(true)
    return 'sign-in'
  }
  if (mayBeNew && isProfileLoading && !profile) return 'loading'
  if (mayBeNew) setMayBeNew(false)
  // The profile is held while it is reloaded, so a reload does not restart the onboarding.
  const isNew = status === 'authenticated' && !profile?.onboarding_completed_at
  return profile && (isNew || isReopened) ? 'onboarding' : 'pages'
}

function quitDuringOnboarding(): boolean {
  const device = readDeviceProfile()
  return Boolean(device && !device.profile.onboarding_completed_at)
}
