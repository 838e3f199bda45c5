/**
 * Restores the session at start-up and tracks its changes. Without a session, falls back to the device's last account.
 */
import type { Session } from '@supabase/supabase-js'
import { clearDeviceProfile, readDeviceProfile } from '../../services/account/deviceProfile'
import { readSavedSession } from '../../services/account/savedSession'
import { isSessionOver } from '../../services/account/sessionErrors'
import {
  clearAuthCache,
  ensureSupabaseSessionHydrated,
  getSession,
  onAuthStateChange,
  signOut,
} from '../../services/account/supabase'
import { resumeSession } from '../../services/account/supabaseClient'
import { setStorageNamespace } from '../../services/settings/storageNamespace'
import { startSyncController } from '../../services/sync/syncController'
import { type AuthState, authStore, during, getAuthState, isInUse, setSignInStep } from './authStore'
import { errorText } from './signInErrors'

/** How long start-up waits for the session before it opens device mode. */
const SLOW_START_MS = 5000
const CLOUD_RETRY_MS = 60_000

let finishStart = () => {}
/** Resolves when start-up knows who is signed in. Sign-in links wait for it. */
export const started = new Promise<void>((resolve) => {
  finishStart = resolve
})

function switchNamespace(accountId: string | null): boolean {
  try {
    setStorageNamespace(accountId)
    // Also in device mode, so that deletions made there are synced later.
    if (accountId) startSyncController()
    return true
  } catch (error) {
    console.error('Failed to apply storage namespace', error)
    return false
  }
}

/** Switches the window to the session's account. */
export function applySession(session: Session): void {
  const accountId = session.user?.id
  if (!accountId) {
    console.warn('[Auth] Session without user; keeping the current account data')
    return
  }
  const { cloudAccount, authState, profile } = authStore.get()
  if (accountId !== cloudAccount) clearAuthCache({ preserveSession: true })
  // Until this account's profile has loaded, a lost session would open the data of the account before it.
  if (readDeviceProfile()?.userId !== accountId) clearDeviceProfile()
  switchNamespace(accountId)
  // Token refreshes end up here too.
  if (accountId === cloudAccount && authState.status === 'authenticated') return
  authStore.set({
    cloudAccount: accountId,
    authState: { status: 'authenticated', email: '', error: '' },
    leftDeviceMode: null,
    // Keep the cached profile from device mode, so that a running dictation is not interrupted.
    profile: profile?.id === accountId ? profile : null,
  })
}

function openDeviceMode(reason: NonNullable<AuthState['cloudSession']>): boolean {
  const device = authStore.get().leftDeviceMode ? null : readDeviceProfile()
  if (!device || !switchNamespace(device.userId)) return false
  const { status, cloudSession } = getAuthState()
  if (status === 'device' && cloudSession === reason) return true
  console.log('[Auth] Opening device profile without a cloud session', reason)
  authStore.set({
    cloudAccount: null,
    authState: { status: 'device', email: '', error: '', cloudSession: reason },
    profile: device.profile,
  })
  return true
}

function enterSignedOut(reason: NonNullable<AuthState['cloudSession']>, error = ''): void {
  if (openDeviceMode(reason)) return
  switchNamespace(null)
  setSignInStep('needs-email', { error })
}

/** Returns `invalid` when there is no usable saved session. */
async function restoreStoredSession(): Promise<'ok' | 'invalid' | 'unavailable'> {
  try {
    const saved = await readSavedSession()
    if (!saved) return 'invalid'
    const { error } = await resumeSession(saved)
    if (error) throw error
    const { session } = await getSession()
    if (!session) return 'unavailable'
    applySession(session)
    return 'ok'
  } catch (error) {
    console.warn('Failed to restore secure session', error)
    return isSessionOver(error) ? 'invalid' : 'unavailable'
  }
}

export async function startSession(): Promise<void> {
  const isOnline = navigator.onLine
  const fallback = setTimeout(
    () => {
      if (getAuthState().status === 'loading') openDeviceMode(isOnline ? 'slow-network' : 'offline')
    },
    isOnline ? SLOW_START_MS : 0,
  )
  const giveUp = (reason: 'signed-out' | 'offline', error?: string) => {
    // The user may have started or finished a sign-in in the meantime.
    if (['loading', 'device'].includes(getAuthState().status)) enterSignedOut(reason, error)
  }
  try {
    followSession()
    await ensureSupabaseSessionHydrated()
    const { session, error } = await getSession()
    if (isSessionOver(error)) {
      console.warn('Invalid refresh token detected, clearing cloud session')
      await signOut({ explicit: false })
      giveUp('signed-out')
    } else if (session) {
      applySession(session)
    } else {
      const outcome = await restoreStoredSession()
      if (outcome !== 'ok') giveUp(outcome === 'invalid' ? 'signed-out' : 'offline')
    }
  } catch (error) {
    console.error('Failed to bootstrap Supabase session', error)
    giveUp('offline', errorText(error, 'session'))
  } finally {
    clearTimeout(fallback)
    finishStart()
  }
}

function followSession(): void {
  onAuthStateChange((event, session) => {
    console.log('[Auth] State change', { event, hasSession: Boolean(session) })
    if (session) applySession(session)
    // Nobody was signed in, so do not interrupt a sign-in in progress.
    else if (event === 'INITIAL_SESSION' || !(isInUse() || getAuthState().status === 'loading')) return
    else enterSignedOut(event === 'SIGNED_OUT' ? 'signed-out' : 'offline')
  })
}

/** Handles a sign-out by the user, which has already removed the device profile. */
export function followExplicitSignOut(): void {
  authStore.set({ leftDeviceMode: null })
  enterSignedOut('signed-out')
}

export function handleSignInFromDevice(): void {
  authStore.set({ leftDeviceMode: getAuthState().cloudSession })
  switchNamespace(null)
  setSignInStep('needs-email', { email: '' })
}

export function handleReturnToDevice(): void {
  const { leftDeviceMode } = authStore.get()
  authStore.set({ leftDeviceMode: null })
  if (leftDeviceMode) openDeviceMode(leftDeviceMode)
}

/** Leaves device mode, or the sign-in screen that was opened from it, once the saved session works again. */
export function retrySessionInDeviceMode(): void {
  let isRetrying = false
  async function retry() {
    if (isRetrying || !navigator.onLine) return
    isRetrying = true
    const outcome = await restoreStoredSession()
    isRetrying = false
    if (outcome !== 'invalid') return
    if (getAuthState().status === 'device') openDeviceMode('signed-out')
    else if (authStore.get().leftDeviceMode) authStore.set({ leftDeviceMode: 'signed-out' })
  }
  function keepRetrying() {
    const timer = window.setInterval(retry, CLOUD_RETRY_MS)
    window.addEventListener('online', retry)
    return () => {
      clearInterval(timer)
      window.removeEventListener('online', retry)
    }
  }
  during('device', keepRetrying)
  // Not in the later steps, where the user may already be signing in with another account.
  during('needs-email', () => (authStore.get().leftDeviceMode ? keepRetrying() : () => {}))
}
