/** The main window's current account and sign-in step. */
import type { UserProfile } from '../../shared/userProfile'
import { createStore } from '../../utils/store'

export interface AuthState {
  /** In `device`, the window uses the last signed-in account without a backend session. */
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
  /** The address that the code is sent to. */
  email: string
  /** Shown to the user; empty when there is no error. */
  error: string
  /** Why there is no session in `device`. */
  cloudSession?: 'offline' | 'slow-network' | 'signed-out'
  /** The provider of the browser sign-in that is in progress, or that `error` is about. */
  oauthProvider?: 'google' | 'apple'
}

export const authStore = createStore({
  authState: { status: 'loading', email: '', error: '' } as AuthState,
  /** The account whose session is in use. */
  cloudAccount: null as string | null,
  profile: null as UserProfile | null,
  isProfileLoading: false,
  /** From a failed load until one succeeds. */
  hasProfileFailed: false,
  justLoggedInViaDeepLink: false,
  /** Set while the user signs in from device mode: why there was no session. They can go back until they succeed. */
  leftDeviceMode: null as AuthState['cloudSession'] | null,
})

export const getAuthState = () => authStore.get().authState

/** Moves to a sign-in step, which has no active account. The e-mail address is kept unless `changes` replaces it. */
export function setSignInStep(status: AuthState['status'], changes: Partial<AuthState> = {}): void {
  const authState = { status, email: getAuthState().email, error: '', ...changes }
  authStore.set({ authState, cloudAccount: null, profile: null })
}

/** Whether an account is active. Only a sign-in that the user started may replace it. */
export const isInUse = () => ['authenticated', 'device'].includes(getAuthState().status)

/** Calls `begin` on entering the status (again if the account changes), and the function it returns on leaving. */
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
