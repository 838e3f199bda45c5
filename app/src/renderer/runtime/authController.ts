import { ownSavedSession } from '../../services/account/savedSession'
import { on } from '../../services/windowEvents'
import { recordUseOfAccount } from './accountAnalytics'
import { keepAccountProfile } from './accountProfile'
import { followExplicitSignOut, retrySessionInDeviceMode, startSession } from './accountSession'
import { resendLiveUsageWhileSignedIn } from './pendingLiveUsage'
import { followSignInLink } from './signInLink'
import { reportSignInSummary } from './signInSummary'

/** Decides who the main window works for, as long as its page lives. The page calls this once, before it draws anything. */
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
