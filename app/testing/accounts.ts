import type { Servers } from '../../servers/start'
import type { StoredAuthSession } from '../src/shared/signIn'
import type { UserProfile } from '../src/shared/userProfile'

export const TEST_EMAIL = 'ada@example.com'

const LONG_AGO = '2026-01-05T09:00:00Z'

/** Terms accepted and onboarding complete, so that tests go straight to their subject. */
const SETTLED_PROFILE: Partial<UserProfile> = {
  service_mode: 'cloud-managed',
  provider_choice: 'cloud-managed',
  tos_accepted_at: LONG_AGO,
  privacy_accepted_at: LONG_AGO,
  onboarding_completed_at: LONG_AGO,
}

export interface TestAccount {
  id: string
  email: string
}

/** Creates an account with a complete profile. An existing account keeps its profile. */
export async function createAccount(servers: Servers, email = TEST_EMAIL): Promise<TestAccount> {
  const { database } = servers.backend
  const { rows } = await database.query<TestAccount>(
    'insert into auth.users (email) values ($1) on conflict (email) do update set email = $1 returning id, email',
    [email],
  )
  const account = rows[0] as TestAccount
  const { affectedRows } = await database.query(
    'insert into profiles (id, email) values ($1, $2) on conflict do nothing',
    [account.id, email],
  )
  if (affectedRows) await changeProfile(servers, account, SETTLED_PROFILE)
  return account
}

export async function changeProfile(servers: Servers, { id }: TestAccount, changes: Partial<UserProfile>) {
  for (const [column, value] of Object.entries(changes)) {
    await servers.backend.database.query(`update profiles set "${column}" = $2 where id = $1`, [id, value])
  }
}

/** Signs in without a page. It bypasses the steering, so a test may already have made the backend unreachable. */
export async function createSession({ backend }: Servers, { email }: TestAccount): Promise<StoredAuthSession> {
  const post = (path: string, body: object) =>
    backend.routes.request(`/auth/v1/${path}`, {
      method: 'POST',
      headers: { apikey: backend.anonKey },
      body: JSON.stringify(body),
    })
  await post('otp', { email })
  const response = await post('verify', { email, type: 'email', token: backend.codeFor(email) })
  const { access_token, refresh_token } = await response.json()
  return { access_token, refresh_token }
}
