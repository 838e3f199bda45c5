import { useEffect } from 'react'

interface Readiness {
  /** Somebody uses the window and has accepted the terms. */
  policyReady: boolean
  profilePending: boolean
  /** Its end shows the button again, even if it was hidden during the exercises. */
  onboardingPending: boolean
}

/** Shows the floating microphone to whoever may dictate. Whether they may is enforced by the main process. */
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
