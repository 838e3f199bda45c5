import { useEffect } from 'react'

interface Readiness {
  /** An account is active and has accepted the terms. */
  policyReady: boolean
  profilePending: boolean
  /** When onboarding ends the button is shown again, even if an exercise hid it. */
  onboardingPending: boolean
}

/** Shows the floating microphone only while dictation is allowed. The main process enforces the lock itself. */
export function useDictationLock({ policyReady, profilePending, onboardingPending }: Readiness): void {
  useEffect(() => {
    if (profilePending) {
      console.log('AppContent: Waiting for profile bootstrap before changing dictation lock state')
      return
    }
    console.log(
      policyReady
        ? 'AppContent: Allowing dictation (Policy ready)'
        : 'AppContent: Blocking dictation due to incomplete policy/terms',
    )
    window.desktopAPI.sendSettingsUpdate('microphoneHidden', !policyReady)
  }, [policyReady, profilePending, onboardingPending])
}
