import { ownSavedSession } from '../../services/account/savedSession'
import { on } from '../../services/windowEvents'
import { recordUseOfAccount } from './accountAnalytics'
import { keepAccountProfile } from './accountProfile'
import { followExplicitSignOut, retrySessionInDeviceMode, startSession } from './accountSession'
import { resendLiveUsageWhileSignedIn } from './pendingLiveUsage'
import { followSignInLink } from './signInLink'
import { reportSignInSummary } from './signInSummary'

/** Manages the main window's sign-in state. The page calls this once, before its first render. */
export function setupAuthController(): void {
  ownSavedSession()
  reportSignInSummary()
  keepAccountProfile()
  recordUseOfAccount()
  resendLiveUsageWhileSignedIn()
  retrySessionInDeviceMode()
  on('vudedir-explicit-sign-out', followExplicitSignOut)
  window.vudedirAuth.onDeepLink(followSignInLink)
  void startSession()
}
