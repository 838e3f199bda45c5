/** Signing in and out, and deleting the account. */
import type { AuthError, Session, User } from '@supabase/supabase-js'
import { isDurableFileBehind } from '../settings/durableValues'
import { raise } from '../windowEvents'
import { clearDeviceProfile } from './deviceProfile'
import { clearSavedSession } from './savedSession'
import {
  AUTH_SUCCESS_REDIRECT_URL,
  endSession,
  ensureSupabaseSessionHydrated,
  getSupabaseClient,
  resolveConfig,
  revokeSession,
} from './supabaseClient'
import { clearAuthCache } from './supabaseUser'

/** The backend deletes all of the account's rows before it answers. */
const DELETION_LIMIT_MS = 120_000

export const APPLE_OAUTH_STATE_PREFIX = 'apple.'

const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'

/** A sign-in link must carry this value back, so that links requested by somebody else are rejected. */
export const generateRandomState = (length = 32): string =>
  Array.from(crypto.getRandomValues(new Uint32Array(length)), (number) => ALPHABET[number % ALPHABET.length]).join('')

async function saveNewState(): Promise<void> {
  try {
    await window.vudedirAuth?.saveAuthState(generateRandomState())
  } catch (error) {
    console.warn('Failed to save auth state for CSRF protection:', error)
  }
}

type SignInAnswer = { data: { user: User | null; session: Session | null }; error: AuthError | null }

/** The e-mail contains a code, and a link if its template has one. */
export async function sendEmailOtp(email: string): Promise<SignInAnswer> {
  await saveNewState()
  return getSupabaseClient().auth.signInWithOtp({
    email,
    options: { shouldCreateUser: true, emailRedirectTo: AUTH_SUCCESS_REDIRECT_URL },
  })
}

export async function verifyEmailOtp({ email, token }: { email: string; token: string }): Promise<SignInAnswer> {
  return getSupabaseClient().auth.verifyOtp({ email, token, type: 'email' })
}

export async function signInWithGoogle() {
  await saveNewState()
  return openProviderPage('google', AUTH_SUCCESS_REDIRECT_URL)
}

export async function signInWithApple() {
  const state = APPLE_OAUTH_STATE_PREFIX + generateRandomState()
  await window.vudedirAuth?.saveAuthState(state)
  const saved = await window.vudedirAuth?.getAuthState()
  if (saved?.state !== state) throw new Error('Unable to store the Apple sign-in request securely.')
  if (!AUTH_SUCCESS_REDIRECT_URL) throw new Error('Missing sign-in URL.')
  const returnAddress = new URL(AUTH_SUCCESS_REDIRECT_URL)
  returnAddress.searchParams.set('vudedir_state', state)
  return openProviderPage('apple', returnAddress.href)
}

/** The sign-in continues in the system browser and returns as a sign-in link. */
async function openProviderPage(provider: 'google' | 'apple', redirectTo: string) {
  const { data, error } = await getSupabaseClient().auth.signInWithOAuth({
    provider,
    options: { redirectTo, skipBrowserRedirect: true },
  })
  if (error) throw error
  if (!data.url) throw new Error('Missing sign-in URL.')
  const opened = await window.desktopAPI.shell.openExternal(data.url)
  if (!opened?.success) throw new Error(opened?.error || 'Unable to open sign-in.')
  return { data, error: null }
}

export async function setSessionFromTokens(tokens: {
  accessToken: string
  refreshToken: string
}): Promise<SignInAnswer> {
  const { accessToken: access_token, refreshToken: refresh_token } = tokens
  return getSupabaseClient().auth.setSession({ access_token, refresh_token })
}

/**
 * Signs out on this device only. Pass `explicit: false` when the user did not ask for it: the session ends, but the
 * device profile is kept so that Local mode still works.
 */
export async function signOut({ explicit = true } = {}): Promise<{ error: Error | null }> {
  if (explicit) clearDeviceProfile()
  let ended: Session | null = null
  let error: Error | null = null
  try {
    ended = await endSession()
    // `endSession` also clears it, but only logs a failure.
    await clearSavedSession()
  } catch (reason) {
    error = reason as Error
  }
  clearAuthCache()
  if (explicit) {
    // A profile load that was in flight may have saved it again.
    clearDeviceProfile()
    raise('vudedir-explicit-sign-out')
    if (isDurableFileBehind()) error ??= new Error('After a power cut, the next start would open the account again.')
  }
  // Done last because it can be slow, and another user may sign in meanwhile.
  await revokeSession(ended)
  return { error }
}

/**
 * If the backend function is unavailable, deletes the user's rows but not the account. The result says which happened.
 */
export async function deleteAccount(): Promise<{ success: true; isAccountRemoved: boolean; message: string }> {
  const client = await ensureSupabaseSessionHydrated()
  const [{ data: current }, { data: held }] = await Promise.all([client.auth.getUser(), client.auth.getSession()])
  if (!current.user || !held.session) throw new Error('Not authenticated')

  const isDeleted = await askForDeletion(held.session.access_token)
  if (!isDeleted) await deleteRows(current.user.id)
  await signOut()
  return {
    success: true,
    isAccountRemoved: isDeleted,
    message: isDeleted
      ? 'Your account and all associated cloud data have been deleted.'
      : 'Your data was deleted, but the account itself could not be removed. Please try again later.',
  }
}

async function askForDeletion(accessToken: string): Promise<boolean> {
  try {
    const response = await fetch(`${resolveConfig().url}/functions/v1/delete-account`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${accessToken}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ reason: 'user_initiated' }),
      signal: AbortSignal.timeout(DELETION_LIMIT_MS),
    })
    if (response.ok || response.status === 404) return response.ok
    const { error } = await response.json().catch(() => ({}))
    throw new Error(error || 'Unable to delete account via secure endpoint.')
  } catch (error) {
    console.warn('deleteAccount: secure endpoint failed, falling back to client cleanup', error)
    return false
  }
}

/** Stops at the first failure. The profile is deleted last, so that the user can try again. */
async function deleteRows(userId: string): Promise<void> {
  const client = getSupabaseClient()
  for (const [table, column] of [
    ['settings', 'user_id'],
    ['usage_stats', 'user_id'],
    ['daily_user_stats', 'user_id'],
    ['byok_usage', 'user_id'],
    ['analytics_events', 'user_id'],
    ['onboarding_survey_answers', 'user_id'],
    ['sync_records', 'user_id'],
    ['sync_keys', 'user_id'],
    ['profiles', 'id'],
  ] as const) {
    const { error } = await client.from(table).delete().eq(column, userId)
    if (error && error.code !== 'PGRST116') throw error
  }
}

export async function restoreArchivedUsageForCurrentUser(): Promise<{ restored: boolean; error: unknown }> {
  try {
    const { data, error } = await getSupabaseClient().rpc('restore_my_archived_usage_stats')
    if (error) console.warn('Error restoring archived usage:', error)
    return { restored: !error && data === true, error }
  } catch (error) {
    console.warn('Exception restoring archived usage:', error)
    return { restored: false, error }
  }
}
