/** The window's backend client. The session is held in memory and saved in the credential store across restarts. */
import {
  type AuthChangeEvent,
  type AuthResponse,
  createClient,
  type Session,
  type SupabaseClient,
} from '@supabase/supabase-js'
import { productAddresses } from '../../shared/serviceAddresses'
import type { StoredAuthSession } from '../../shared/signIn'
import { withLimit } from '../../utils/withLimit'
import { SUPABASE_ANON_KEY, SUPABASE_URL } from '../config'
import { clearSavedSession, ownsSavedSession, readSavedSession, saveSession } from './savedSession'
import { createSessionRequests } from './sessionRequests'

const SESSION_HYDRATION_SET_TIMEOUT_MS = 5000
const SIGN_OUT_TIMEOUT_MS = 5000
const TOKEN_CHECK_TIMEOUT_MS = 10_000
/** The client refreshes a token that expires within this time. */
const REFRESH_MARGIN_MS = 90_000

/** The page that hands a browser sign-in back to the application. If empty, the backend uses its configured default. */
export const AUTH_SUCCESS_REDIRECT_URL = productAddresses.website && `${productAddresses.website}/login-successful`

interface Connection {
  url: string
  key: string
  isOwner: boolean
  client: SupabaseClient
  requests: ReturnType<typeof createSessionRequests>
  session: Session | null
  isHydrated: boolean
  hydration?: Promise<void>
}

let connection: Connection | undefined

export const getEnv = (): Record<string, string | undefined> => globalThis.process?.env ?? {}

export function resolveConfig(): { url: string; key: string } {
  const env = getEnv()
  return {
    url: env.VUDEDIR_SUPABASE_URL || env.DIVEDIRUZ_SUPABASE_URL || SUPABASE_URL || env.SUPABASE_URL || '',
    key:
      env.VUDEDIR_SUPABASE_ANON_KEY ||
      env.DIVEDIRUZ_SUPABASE_ANON_KEY ||
      SUPABASE_ANON_KEY ||
      env.SUPABASE_ANON_KEY ||
      '',
  }
}

export const getSupabaseClient = (): SupabaseClient => connect().client

function connect(): Connection {
  const { url, key } = resolveConfig()
  const isOwner = ownsSavedSession()
  if (!url || !key) throw new Error('Supabase URL and anon key are required')
  if (connection?.url === url && connection.key === key && connection.isOwner === isOwner) return connection

  const requests = createSessionRequests(isOwner)
  const client = createClient(url, key, {
    auth: { persistSession: false, autoRefreshToken: isOwner, detectSessionInUrl: isOwner },
    global: { fetch: (input, init) => sendWithFreshToken(made, input, init) },
  })
  const made: Connection = { url, key, isOwner, client, requests, session: null, isHydrated: false }
  client.auth.onAuthStateChange((event, session) => followSession(made, event, session))
  // By default the client refreshes only in visible windows, but the main window also works while hidden.
  if (isOwner) void client.auth.initialize().then(() => client.auth.startAutoRefresh())
  connection = made
  return made
}

/** With a wrong system clock, an expired token can look valid here. On a 401, refreshes it and retries once. */
async function sendWithFreshToken(connection: Connection, input: RequestInfo | URL, init?: RequestInit) {
  const used = connection.session
  const response = await connection.requests.send(input, init)
  if (response.status !== 401 || !used || !connection.isOwner || String(input).includes('/auth/v1/')) return response

  if (connection.session?.refresh_token === used.refresh_token) {
    console.warn('[Auth] The backend rejected the access token; refreshing the session', await response.clone().text())
    await connection.client.auth.refreshSession()
  }
  const fresh = connection.session
  if (fresh?.user.id !== used.user.id || fresh.refresh_token === used.refresh_token) return response
  const headers = new Headers(init?.headers)
  headers.set('Authorization', `Bearer ${fresh.access_token}`)
  return connection.requests.send(input, { ...init, headers })
}

/** The only place that saves the session. */
async function followSession(connection: Connection, event: AuthChangeEvent, session: Session | null): Promise<void> {
  const isOver = event === 'SIGNED_OUT'
  if (isOver || event === 'SIGNED_IN') connection.requests.overtake(session?.refresh_token)
  if (isOver || session) connection.session = session
  const keeping = session ? saveSession(session) : isOver && clearSavedSession()
  const kept = Promise.resolve(keeping).catch((error) =>
    console.warn('supabaseClient: Secure session persistence failed', error),
  )
  // A sign-in need not wait for the credential store. A sign-out must, or a restart could restore the session.
  if (isOver) await kept
}

/** Returns the client after restoring the saved session, if any. Use this for every request that needs the session. */
export async function ensureSupabaseSessionHydrated(): Promise<SupabaseClient> {
  const connection = connect()
  if (!connection.isHydrated) {
    connection.hydration ??= hydrate(connection).finally(() => {
      connection.hydration = undefined
    })
    await connection.hydration
  }
  return connection.client
}

async function hydrate(connection: Connection): Promise<void> {
  try {
    const saved = await readSavedSession()
    if (connection.isOwner) {
      if (saved) await restore(resumeSession(saved))
      connection.isHydrated = true
    } else {
      // Checked on every call: the owner may have refreshed the session, or another user may have signed in.
      const usable = saved && millisecondsLeft(saved.access_token) > REFRESH_MARGIN_MS ? saved : null
      if (usable?.access_token === connection.session?.access_token) return
      await forgetSession(connection)
      if (usable) await restore(connection.client.auth.setSession(usable))
    }
  } catch (error) {
    console.warn('supabaseClient: Failed to hydrate secure session', error)
    // After a time-out, the next call tries again.
    connection.isHydrated = connection.isOwner && !String(error).includes('timed out')
  }
}

async function restore(resuming: Promise<AuthResponse>): Promise<void> {
  const { error } = await withLimit('Supabase session hydration', SESSION_HYDRATION_SET_TIMEOUT_MS, resuming)
  if (error) throw error
}

/** Restores the saved session. A rejected access token is refreshed once; if that is refused too, the session ends. */
export async function resumeSession(saved: StoredAuthSession): Promise<AuthResponse> {
  const { auth } = getSupabaseClient()
  const answer = await auth.setSession(saved)
  if (answer.error?.status !== 401 && answer.error?.status !== 403) return answer
  console.warn('[Auth] The backend rejected the saved access token; refreshing the session', answer.error.message)
  return auth.refreshSession(saved)
}

function millisecondsLeft(accessToken: string): number {
  const payload = accessToken.split('.')[1]?.replace(/-/g, '+').replace(/_/g, '/') ?? ''
  return JSON.parse(atob(payload)).exp * 1000 - Date.now()
}

/**
 * Ends the session on this device and returns it. Pass it to `revokeSession`, which can be slow, to end it at the
 * backend.
 */
export async function endSession(): Promise<Session | null> {
  const connection = connect()
  const { session } = connection
  await forgetSession(connection)
  return session
}

/** Never throws: even if the backend keeps the session, its tokens are gone from this device. */
export async function revokeSession(session: Session | null): Promise<void> {
  if (!session) return
  const telling = getSupabaseClient().auth.admin.signOut(session.access_token, 'local')
  await withLimit('Sign-out', SIGN_OUT_TIMEOUT_MS, telling).catch((error) => console.warn('[Auth]', error))
}

// The token is a dummy: this request is intercepted and never sent.
const forgetSession = ({ client, requests }: Connection) => requests.endSession(() => client.auth.getUser('ended'))

/** Bypasses the client, which would drop its current session if the token were rejected. */
export async function isTokenAccepted(accessToken: string): Promise<boolean> {
  const { url, key } = resolveConfig()
  const headers = { apikey: key, Authorization: `Bearer ${accessToken}` }
  return (await fetch(`${url}/auth/v1/user`, { headers, signal: AbortSignal.timeout(TOKEN_CHECK_TIMEOUT_MS) })).ok
}

export function onAuthStateChange(callback: (event: AuthChangeEvent, session: Session | null) => void) {
  return getSupabaseClient().auth.onAuthStateChange(callback).data.subscription
}
