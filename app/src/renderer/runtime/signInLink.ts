/** Any web page can open a sign-in link, so each one is validated before it changes anything. */
import { APPLE_OAUTH_STATE_PREFIX, setSessionFromTokens } from '../../services/account/supabase'
import { isTokenAccepted } from '../../services/account/supabaseClient'
import type { AuthDeepLinkPayload, AuthStateNonce } from '../../shared/signIn'
import { recordSignUp } from './accountAnalytics'
import { applySession, started } from './accountSession'
import { authStore, getAuthState, isInUse, setSignInStep } from './authStore'
import { isAppleRequestAbandoned } from './browserSignIn'
import { errorText, signInError } from './signInErrors'

/** How long after its request a link is accepted. */
const MAX_AGE_MS = 15 * 60_000

export async function followSignInLink(link: AuthDeepLinkPayload): Promise<void> {
  if (!link.accessToken || !link.refreshToken) return
  await started
  const { oauthProvider } = getAuthState()
  try {
    const refusal = judgeSignInLink(link, await window.vudedirAuth.getAuthState())
    if (refusal === 'ignored') return
    if (refusal) throw signInError(refusal)
    await signInWithLink(link)
  } catch (error) {
    console.error('Failed to handle magic link payload', error)
    if (isInUse()) return
    const step = getAuthState().email && !oauthProvider ? 'code-sent' : 'needs-email'
    setSignInStep(step, { error: errorText(error, 'link'), oauthProvider })
  }
}

type Refusal = 'ignored' | 'linkMissing' | 'linkMismatch' | 'linkExpired'

function judgeSignInLink({ state }: AuthDeepLinkPayload, saved: AuthStateNonce | null): Refusal | undefined {
  const isFresh = Boolean(saved?.state) && Date.now() - (saved?.timestamp ?? 0) <= MAX_AGE_MS
  const isExpected = isFresh && state === saved?.state
  if ([saved?.state, state].some((value) => value?.startsWith(APPLE_OAUTH_STATE_PREFIX))) {
    return isExpected && !isAppleRequestAbandoned() ? undefined : 'ignored'
  }
  if (isExpected) return
  if (!state) {
    // Links from Google and from older e-mails have no state.
    if (!isFresh || isInUse()) return 'linkMissing'
    console.warn('Deep link auth missing state/nonce; allowing because a fresh stored state exists.')
    return
  }
  if (!saved?.state) return 'linkMissing'
  return state === saved.state ? 'linkExpired' : 'linkMismatch'
}

async function signInWithLink({ accessToken, refreshToken }: AuthDeepLinkPayload): Promise<void> {
  if (!isInUse()) setSignInStep('verifying')
  if (!(await isTokenAccepted(accessToken))) throw signInError('link')
  await window.vudedirAuth.clearAuthState()
  const { data, error } = await setSessionFromTokens({ accessToken, refreshToken })
  if (error) throw error
  if (!data.session) throw signInError('session')
  applySession(data.session)
  authStore.set({ justLoggedInViaDeepLink: true })
  recordSignUp(data.session, 'deep_link')
}

export const clearDeepLinkLogin = () => authStore.set({ justLoggedInViaDeepLink: false })
