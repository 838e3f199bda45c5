/** Tells the main process whether dictation may run: only for an account that has a service mode and accepted the terms. */
import type { AuthState as SignInSummary } from '../../shared/signIn'
import type { UserProfile } from '../../shared/userProfile'
import { authStore, isInUse } from './authStore'

const STORAGE_KEY = 'auth_state'

export const hasAcceptedTerms = (profile: UserProfile | null) =>
  Boolean(profile?.tos_accepted_at && profile.privacy_accepted_at)

function summarize(): SignInSummary {
  if (!isInUse()) return 'locked'
  const { profile } = authStore.get()
  const hasServiceMode = Boolean(profile?.service_mode || profile?.provider_choice)
  return hasServiceMode && hasAcceptedTerms(profile) ? 'authenticated' : 'onboarding'
}

export function reportSignInSummary(): void {
  let reported: unknown[] = []
  function report() {
    const { authState, profile } = authStore.get()
    if (reported[0] === authState.status && reported[1] === profile) return
    reported = [authState.status, profile]
    const summary = summarize()
    window.vudedirAuth.updateState(summary)
    window.localStorage.setItem(STORAGE_KEY, summary)
  }
  authStore.subscribe(report)
  report()
}
