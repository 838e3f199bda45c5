/** Reads and caches the signed-in user, the session and the account's profile. */
import type { PostgrestError, Session, SupabaseClient, User } from '@supabase/supabase-js'
import type { UserProfile } from '../../shared/userProfile'
import { withLimit } from '../../utils/withLimit'
import { raise } from '../windowEvents'
import { clearSharedAuthState, getSharedAuthState, updateSharedAuthState } from './authSharing'
import { ensureSupabaseSessionHydrated } from './supabaseClient'

/** Without a profile dictation is locked. After this the caller can use the one that it has kept. */
const LOAD_LIMIT_MS = 10_000

interface ProfileAnswer {
  profile: UserProfile | null
  error: Error | null
}

interface Cache {
  accountId?: string
  user?: User | null
  profile?: UserProfile
  /** Shared by concurrent callers, so that a new account's row is created only once. */
  loading?: Promise<ProfileAnswer>
}

/** Holds one account. It is cleared by replacing the object, so late responses land in the discarded one. */
let cache: Cache = {}

const notAuthenticated = (): ProfileAnswer => ({ profile: null, error: new Error('Not authenticated') })

/** Queries the backend, which also verifies that the session is still valid. */
export async function getCurrentUser(forceRefresh = false): Promise<{ user: User | null; error: Error | null }> {
  if (!forceRefresh && cache.user !== undefined) return { user: cache.user, error: null }
  const current = cache
  const client = await ensureSupabaseSessionHydrated()
  const { data, error } = await client.auth.getUser()
  if (!error) current.user = data.user
  return { user: data.user, error }
}

/** Never cached, so that a new token, a sign-out and another account are seen at once. */
export async function getSession(): Promise<{ session: Session | null; error: Error | null }> {
  const client = await ensureSupabaseSessionHydrated()
  const { data, error } = await client.auth.getSession()
  const { session } = data
  if (session) {
    if (cache.accountId !== session.user.id) cache = { accountId: session.user.id }
    updateSharedAuthState(session, cache.profile)
  }
  return { session, error }
}

export async function getProfile(forceRefresh = false): Promise<ProfileAnswer> {
  const session = (await getSession()).session ?? (await getSession()).session
  if (!session?.user?.id) return notAuthenticated()
  const current = cache
  if (!forceRefresh) {
    const shared = getSharedAuthState()?.profile
    if (shared?.id === session.user.id) current.profile ??= shared
    if (current.profile) return { profile: current.profile, error: null }
  }
  current.loading ??= withLimit('The profile', LOAD_LIMIT_MS, loadProfile(current, session))
    .catch((error: Error) => ({ profile: null, error }))
    .finally(() => {
      current.loading = undefined
    })
  return current.loading
}

async function loadProfile(current: Cache, session: Session): Promise<ProfileAnswer> {
  const before = current.profile
  const client = await ensureSupabaseSessionHydrated()
  const { data, error } = await readRow(client, session.user.id)
  const isMissing = error ? error.code === 'PGRST116' || error.code === 'PGRST106' : !data
  const row = isMissing ? await createProfileStub(client, session.user) : data
  if (!row) return { profile: null, error: error ?? new Error('The profile could not be created') }
  const profile = await normalizeProfileDefaults(client, row)
  // An update made during this read takes precedence.
  if (current.profile !== before) return { profile: current.profile ?? profile, error: null }
  keepProfile(current, session, profile)
  return { profile, error: null }
}

export async function updateProfile(values: Partial<UserProfile>): Promise<ProfileAnswer> {
  const { session } = await getSession()
  if (!session?.user?.id) return notAuthenticated()
  const current = cache
  const client = await ensureSupabaseSessionHydrated()
  const { data: profile, error } = await updateRow(client, session.user.id, values)
  if (profile) {
    keepProfile(current, session, profile)
    raise('profile-updated', profile)
  }
  return { profile, error }
}

/** With `preserveSession`, the saved session is kept and other windows are not notified. */
export function clearAuthCache({ preserveSession = false } = {}): void {
  cache = {}
  clearSharedAuthState({ preserveSession })
}

function keepProfile(into: Cache, session: Session, profile: UserProfile): void {
  into.profile = profile
  if (into === cache) updateSharedAuthState(session, profile)
}

type Row = { data: UserProfile | null; error: PostgrestError | null }

/** A new account has no row yet. With `single()` that would be a failed request, shown as an error in the console. */
const readRow = async (client: SupabaseClient, id: string): Promise<Row> =>
  client.from('profiles').select('*').eq('id', id).maybeSingle()

const updateRow = async (client: SupabaseClient, id: string, values: Partial<UserProfile>): Promise<Row> =>
  client.from('profiles').update(values).eq('id', id).select('*').single()

async function createProfileStub(client: SupabaseClient, { id, email = '' }: User): Promise<UserProfile | null> {
  const stub = { id, email, provider_choice: null, service_mode: null }
  const inserted: Row = await client.from('profiles').insert(stub).select('*').single()
  if (!inserted.error) return inserted.data
  if (inserted.error.code !== '23505') {
    console.warn('Failed to create profile stub', inserted.error)
    return null
  }
  // Another window or device created the row first.
  const existing = await readRow(client, id)
  if (existing.error) console.warn('Unable to load profile after duplicate insert error', existing.error)
  return existing.data
}

async function normalizeProfileDefaults(client: SupabaseClient, profile: UserProfile): Promise<UserProfile> {
  const updates: Partial<UserProfile> = {
    ...(shouldResetServiceMode(profile) && { service_mode: null, provider_choice: null }),
    ...(!profile.region_preference && { region_preference: 'eu' }),
  }
  if (Object.keys(updates).length === 0) return profile
  const { data, error } = await updateRow(client, profile.id, updates)
  if (!data) console.warn('Failed to normalize profile defaults', error)
  return data ?? profile
}

/** A service mode is valid only once the terms and the privacy policy have been accepted. */
export const shouldResetServiceMode = (profile: UserProfile): boolean =>
  !(profile.tos_accepted_at && profile.privacy_accepted_at) && Boolean(profile.service_mode || profile.provider_choice)
