/** Sign-in with Google or Apple: it continues in the system browser and returns as a sign-in link. */
import { signInWithApple, signInWithGoogle } from '../../services/account/supabase'
import { getAuthState, setSignInStep } from './authStore'
import { errorText } from './signInErrors'

let isStarting = false
let hasLeftApple = false

/** Whether the user went back to the e-mail step, so that a late Apple link must be ignored. */
export const isAppleRequestAbandoned = () => hasLeftApple

export const handleContinueWithGoogle = () => startBrowserSignIn('google')
export const handleContinueWithApple = () => startBrowserSignIn('apple')

async function startBrowserSignIn(provider: 'google' | 'apple'): Promise<void> {
  if (isStarting || getAuthState().status === 'verifying') return
  isStarting = true
  if (provider === 'apple') hasLeftApple = false
  setSignInStep('oauth-starting', { oauthProvider: provider })
  const isWaited = () => getAuthState().status === 'oauth-starting'
  try {
    await (provider === 'apple' ? signInWithApple() : signInWithGoogle())
    if (isWaited()) setSignInStep('oauth-waiting', { oauthProvider: provider })
  } catch (error) {
    console.error('Failed to initiate browser sign-in', error)
    if (isWaited()) setSignInStep('needs-email', { error: errorText(error, 'browser'), oauthProvider: provider })
  } finally {
    isStarting = false
  }
}

export function handleUseEmailInstead(): void {
  const { status, oauthProvider } = getAuthState()
  if (status !== 'oauth-waiting') return
  if (oauthProvider === 'apple') hasLeftApple = true
  setSignInStep('needs-email')
}
