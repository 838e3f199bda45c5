/*
 * Exercises the profile cache, profile creation and account deletion through sign-ins at a test
 * backend. The backend is started once, while each test gets a new device and newly loaded
 * modules, so accounts can carry over but cached users and profiles cannot. Tests sign in by email
 * code and many then steer the backend into failures, delays or outdated answers. The steering is
 * forgotten after each test so that it cannot reach the next.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestDevice, startTestBackend, type TestBackend } from '../../../testing/testBackend'
import type { UserProfile } from '../../shared/userProfile'

let servers: TestBackend
let device: ReturnType<typeof openTestDevice>
let account: typeof import('./supabase')
let shouldReset: typeof import('./supabaseUser').shouldResetServiceMode

beforeAll(async () => {
  servers = await startTestBackend()
})
afterAll(() => servers.stop())
beforeEach(async () => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  device = openTestDevice(servers)
  // The profile cache is a variable of its module, so only a fresh module instance starts without
  // the last test's account. The imports below come after the reset and therefore share that
  // instance.
  vi.resetModules()
  const { ownSavedSession } = await import('./savedSession')
  ownSavedSession()
  account = await import('./supabase')
  shouldReset = (await import('./supabaseUser')).shouldResetServiceMode
})
afterEach(() => {
  servers.steering.forget()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

async function signIn(email: string) {
  await account.sendEmailOtp(email)
  await account.verifyEmailOtp({ email, token: servers.codeFor(email) })
}

describe('the profile', () => {
  it('is created for a new account, with a default region', async () => {
    await signIn('ada@example.com')
    // Both calls find no profile yet and wait for the same pending load, so they get the identical
    // object and the row is inserted once.
    const [answer, same] = await Promise.all([account.getProfile(), account.getProfile()])
    expect(same).toBe(answer)
    const { profile, error } = answer
    expect(error).toBeNull()
    expect(profile).toMatchObject({ email: 'ada@example.com', service_mode: null, region_preference: 'eu' })
    expect(device.page.raised).toEqual([])
  })

  it('is read when another device created it concurrently', async () => {
    await signIn('eve@example.com')
    const { session } = await account.getSession()
    const client = account.getSupabaseClient()
    await client.from('profiles').insert({ id: session?.user.id, timezone: 'Europe/Paris' })
    // The first read is told that there is no row, so the insert runs into the existing one. The
    // second read is no longer steered and finds the row with its timezone.
    servers.steering.tell({ path: '/backend/rest/v1/profiles', method: 'GET', times: 1, answer: { body: [] } })
    expect((await account.getProfile()).profile?.timezone).toBe('Europe/Paris')
  })

  it('gives an error when it is missing and cannot be created', async () => {
    await signIn('zoe@example.com')
    // This code is not `23505`, the duplicate key that leads to a second read, so no row is
    // available and the load ends in an error.
    const answer = { status: 403, body: { code: '42501', message: 'Not allowed' } }
    servers.steering.tell({ path: '/backend/rest/v1/profiles', method: 'POST', answer })
    expect(await account.getProfile()).toEqual({ profile: null, error: expect.any(Error) })
  })

  it('notifies listeners of an update', async () => {
    await signIn('ada@example.com')
    const { profile } = await account.updateProfile({ timezone: 'Europe/Berlin' })
    expect(profile?.timezone).toBe('Europe/Berlin')
    expect(device.page.raised).toEqual([['profile-updated', profile]])
    // From here on REST requests fail. The plain read still succeeds because it comes from the
    // cache, while the forced one shows the backend's error.
    servers.steering.tell({ path: '/backend/rest', answer: { status: 400, body: { code: 'x' } } })
    expect((await account.getProfile()).profile).toEqual(profile)
    expect(await account.getProfile(true)).toMatchObject({ profile: null, error: { code: 'x' } })
  })

  it('is not overwritten by a response that predates an update', async () => {
    await signIn('ada@example.com')
    const { profile: old } = await account.updateProfile({ region_preference: 'eu' })
    // The read answers only after 500 ms, with the old row. By then the update has replaced the
    // cached profile, which makes `loadProfile` discard what it read.
    servers.steering.tell({ path: '/backend/rest', method: 'GET', times: 1, delay: 500, answer: { body: [old] } })
    const loading = account.getProfile(true)
    await account.updateProfile({ region_preference: 'global' })
    expect((await loading).profile?.region_preference).toBe('global')
    expect((await account.getProfile()).profile?.region_preference).toBe('global')
  })

  it('never comes from the previous account', async () => {
    await signIn('ada@example.com')
    await account.getProfile()
    // There is no sign-out in between: the different user id in the session is what replaces the
    // cache.
    await signIn('ben@example.com')
    expect((await account.getProfile()).profile?.email).toBe('ben@example.com')
  })

  it('requires a signed-in user', async () => {
    expect((await account.getProfile()).error?.message).toBe('Not authenticated')
    expect((await account.updateProfile({})).error?.message).toBe('Not authenticated')
  })

  // Both acceptances are needed to keep a mode. The last case has neither, but it also has no mode
  // to lose, so nothing is reset.
  it.each<[Partial<UserProfile>, boolean]>([
    [{ service_mode: 'cloud-managed', tos_accepted_at: 'x', privacy_accepted_at: 'x' }, false],
    [{ service_mode: 'cloud-managed', privacy_accepted_at: 'x' }, true],
    [{ provider_choice: 'bring-your-key', tos_accepted_at: 'x' }, true],
    [{}, false],
  ])('with %o loses its service mode: %s', (fields, isReset) => {
    expect(shouldReset({ id: 'a', ...fields })).toBe(isReset)
  })
})

describe('deleting the account', () => {
  it('reports success when the backend removed it', async () => {
    await signIn('cleo@example.com')
    // Taken before the deletion, which clears the session that holds the token.
    const authorization = `Bearer ${device.kept.session?.access_token}`
    expect((await account.deleteAccount()).message).toBe(
      'Your account and all associated cloud data have been deleted.',
    )
    expect(await servers.backend.userOf(authorization)).toBeUndefined()
    expect(device.kept.session).toBeNull()
  })

  it.each([404, 500])('deletes the rows and reports that the account remains after status %i', async (status) => {
    await signIn('dora@example.com')
    const { profile } = await account.getProfile()
    const { database } = servers.backend
    const rowsByTable = {
      sync_keys: "values ($1, 1, '', '', '{}', '')",
      daily_user_stats: "values ($1, '2026-01-05')",
      onboarding_survey_answers: "values ($1, 'primary_use', '{code}')",
      analytics_events: "(user_id, event_name, properties) values ($1, 'app_opened', '{}')",
      byok_usage: "values (default, $1, default, 'openai', 'whisper-1', 1, 1, 1, 0, 'transcription', 'success')",
    }
    // Inserted directly, so that each of these tables holds a row that the deletion has to remove.
    for (const [table, row] of Object.entries(rowsByTable)) {
      await database.query(`insert into ${table} ${row}`, [profile?.id])
    }
    servers.steering.tell({ path: '/backend/functions', answer: { status, body: { error: 'x' } } })
    expect((await account.deleteAccount()).message).toBe(
      'Your data was deleted, but the account itself could not be removed. Please try again later.',
    )
    // One query covers the profile and the tables filled above. A remaining row would return its
    // table's name, so an empty result clears them all at once.
    const leftOver = [
      "select 'profiles' as name from profiles where id = $1",
      ...Object.keys(rowsByTable).map((table) => `select '${table}' from ${table} where user_id = $1`),
    ]
    const { rows } = await database.query(leftOver.join(' union all '), [profile?.id])
    expect(rows).toEqual([])
    expect((await account.getSession()).session).toBeNull()
  })

  it('keeps the user signed in when a table cannot be emptied', async () => {
    await signIn('fay@example.com')
    await account.getProfile()
    // With the function refused, deletion depends on emptying the tables, and a failure there has
    // to reject instead of giving a message.
    servers.steering.tell({ path: '/backend/functions', refuse: true })
    servers.steering.tell({ path: '/backend/rest/v1/usage_stats', answer: { status: 500, body: { code: 'x' } } })
    await expect(account.deleteAccount()).rejects.toMatchObject({ code: 'x' })
    // Forced, so that the session is used for a request and the answer does not come from the
    // cache.
    expect((await account.getProfile(true)).profile?.email).toBe('fay@example.com')
  })
})
