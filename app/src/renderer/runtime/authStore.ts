/** Who the main window works for, and how far a sign-in has come. */
import type { UserProfile } from '../../shared/userProfile'
import { createStore } from '../../utils/store'

export interface AuthState {
  /** In `device` the window works for the account that signed in last, without a session of the backend. */
  status:
    | 'loading'
    | 'needs-email'
    | 'sending'
    | 'resending'
    | 'code-sent'
    | 'verifying'
    | 'oauth-starting'
    | 'oauth-waiting'
    | 'authenticated'
    | 'device'
  /** Where the code goes. */
  email: string
  /** For the user; empty when all is well. */
  error: string
  /** Why there is no session in `device`. */
  cloudSession?: 'offline' | 'slow-network' | 'signed-out'
  /** The sign-in that goes on in the browser. */
  oauthProvider?: 'google' | 'apple'
}

export const authStore = createStore({
  authState: { status: 'loading', email: '', error: '' } as AuthState,
  /** The account whose session is in use. */
  cloudAccount: null as string | null,
  profile: null as UserProfile | null,
  isProfileLoading: false,
  justLoggedInViaDeepLink: false,
})

export const getAuthState = () => authStore.get().authState

/** A step of the sign-in, where nobody uses the window. The address stays unless another one is given. */
export function setSignInStep(status: AuthState['status'], changes: Partial<AuthState> = {}): void {
  const authState = { status, email: getAuthState().email, error: '', ...changes }
  authStore.set({ authState, cloudAccount: null, profile: null })
}

/** Whether somebody can work: only a sign-in of their own may interrupt that. */
export const isInUse = () => ['authenticated', 'device'].includes(getAuthState().status)

/** Runs `begin` whenever the status is entered, also by another account, and what it answers when it is left. */
export function during(status: AuthState['status'], begin: () => () => void): void {
  let current: string | undefined
  let end: (() => void) | undefined
  authStore.subscribe(() => {
    const { authState, cloudAccount } = authStore.get()
    const entered = authState.status === status ? `${status} ${cloudAccount}` : undefined
    if (entered === current) return
    current = entered
    end?.()
    end = entered ? begin() : undefined
  })
}
