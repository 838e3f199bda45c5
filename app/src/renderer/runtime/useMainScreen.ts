import { useState } from 'react'
import { useAuthController } from './useAuthController'

/** What fills the main window. */
export function useMainScreen(): 'loading' | 'sign-in' | 'onboarding' | 'pages' {
  const { authState, profile, isProfileLoading } = useAuthController()
  const { status } = authState
  const [isSigningIn, setSigningIn] = useState(false)

  if (status === 'loading' || status === 'verifying') return 'loading'
  if (status !== 'authenticated' && status !== 'device') {
    if (!isSigningIn) setSigningIn(true)
    return 'sign-in'
  }
  // The account may be new, and Home must not flash up before its onboarding.
  if (isSigningIn && isProfileLoading && !profile) return 'loading'
  if (isSigningIn) setSigningIn(false)
  // The profile is held while it is reloaded, so a reload does not restart the onboarding.
  return status === 'authenticated' && profile && !profile.onboarding_completed_at ? 'onboarding' : 'pages'
}
