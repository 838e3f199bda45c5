/*
 * Drives the running servers through Supabase's real client, and through plain fetch or SQL where
 * the client cannot send or see what a test needs. Most tests share one set of servers, started
 * before the first test, and the two users ada and ben. Rows of these users stay from test to
 * test, so order matters: the duplicate insert, for example, needs the profile that an earlier
 * test made. Tests that end sessions or use up codes sign in with other addresses.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest'
import { WebSocket } from 'ws'
import { type Servers, startServers } from '../start'
import { asCaller } from './database'

const folder = mkdtempSync(join(tmpdir(), 'vudedir-backend-'))
let servers: Servers
let ada: SupabaseClient
let ben: SupabaseClient

beforeAll(async () => {
  // On Node 20 the client cannot be created without one.
  globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket
  const filesFolder = join(folder, 'files')
  mkdirSync(join(filesFolder, 'versions'), { recursive: true })
  // The folder "versions" acts as a bucket, and the last test downloads this file from it.
  writeFileSync(join(filesFolder, 'versions/latest-mac.yml'), 'version: 2.0.0')
  servers = await startServers({ filesFolder })
  ada = await signedIn('ada@example.com')
  ben = await signedIn('ben@example.com')
})
afterAll(async () => {
  // The servers stop first, since they still serve from the folder that is removed next.
  await servers.stop()
  rmSync(folder, { recursive: true })
})

/**
 * Each client keeps its session in its own memory, so two clients of one user stay separate.
 * Without automatic refreshing, no timer uses up a refresh token in the middle of a test.
 */
const newClient = ({ addresses, backend }: Servers = servers, key = backend.anonKey) =>
  createClient(addresses.backend, key, { auth: { persistSession: false, autoRefreshToken: false } })

/**
 * Takes the code straight from the server in place of an inbox. The address must be in lower case,
 * because codes are stored under the normalised form.
 */
async function signedIn(email: string, on = servers) {
  const client = newClient(on)
  await client.auth.signInWithOtp({ email })
  const { error } = await client.auth.verifyOtp({ type: 'email', email, token: on.backend.codeFor(email) ?? '' })
  expect(error).toBeNull()
  return client
}

async function sessionOf(client: SupabaseClient) {
  const { data } = await client.auth.getSession()
  if (!data.session) throw new Error('No session')
  return data.session
}

describe('sign-in', () => {
  it('accepts only the right code, and only once', async () => {
    const client = newClient()
    const email = 'Cleo@Example.com'
    await client.auth.signInWithOtp({ email })
    // The client keeps sending the mixed-case address, while the code is stored under the
    // lower-case one.
    const token = servers.backend.codeFor('cleo@example.com') ?? ''
    // Six digits can never equal a code of eight, so this guess cannot succeed by chance.
    const wrong = await client.auth.verifyOtp({ type: 'email', email, token: '000000' })
    expect(wrong.error?.code).toBe('otp_expired')
    const right = await client.auth.verifyOtp({ type: 'email', email, token })
    expect(right.data.user?.email).toBe('cleo@example.com')
    const again = await client.auth.verifyOtp({ type: 'email', email, token })
    expect(again.error?.code).toBe('otp_expired')
  })

  it('rejects all codes for a while after ten wrong guesses, even a new one', async () => {
    const client = newClient()
    const email = 'gus@example.com'
    // Requests a new code before every attempt, and then sends either the given token or that new
    // code.
    async function signIn(token?: string) {
      await client.auth.signInWithOtp({ email })
      return client.auth.verifyOtp({ type: 'email', email, token: token ?? servers.backend.codeFor(email) ?? '' })
    }
    // Wrong guesses are counted per address and outlast each new code, so the tenth one locks the
    // address and the eleventh attempt fails with the right code.
    for (let guess = 0; guess < 10; guess++) expect((await signIn('wrong')).error?.code).toBe('otp_expired')
    expect((await signIn()).error).toMatchObject({ status: 429, code: 'over_request_rate_limit' })

    // Without fake timers this moves only the clock, so requests still run normally. All ten
    // guesses are now at least 15 minutes old and no longer count.
    vi.setSystemTime(Date.now() + 15 * 60_000)
    onTestFinished(() => void vi.useRealTimers())
    expect((await signIn()).error).toBeNull()
  })

  it('accepts a refresh token once, and revokes the session on reuse', async () => {
    const client = await signedIn('dora@example.com')
    const first = await sessionOf(client)
    const renewed = await client.auth.refreshSession()
    expect(renewed.data.session?.refresh_token).not.toBe(first.refresh_token)

    // The first token was used up by the renewal above, so presenting it again ends the session.
    const thief = await newClient().auth.refreshSession({ refresh_token: first.refresh_token })
    expect(thief.error?.code).toBe('refresh_token_already_used')
    // The owner's newer, unused token belonged to the same session and is therefore no longer
    // found.
    expect((await client.auth.refreshSession()).error?.code).toBe('refresh_token_not_found')
  })

  // Each row holds a scope, whether the client that signs out can still use its token, and whether
  // the user's second client can.
  it.each([
    ['local', false, true],
    ['others', true, false],
    ['global', false, false],
  ] as const)('signing out with scope %s leaves this session %s and the others %s', async (scope, here, there) => {
    const clients = [await signedIn('eve@example.com'), await signedIn('eve@example.com')]
    // Read before signing out, because the client may then forget its session. The tokens
    // themselves have not expired, so the result depends on the session rows alone.
    const tokens = await Promise.all(clients.map(async (client) => (await sessionOf(client)).access_token))
    expect((await clients[0]?.auth.signOut({ scope }))?.error).toBeNull()
    const users = await Promise.all(tokens.map((token) => newClient().auth.getUser(token)))
    expect(users.map(({ data }) => Boolean(data.user))).toEqual([here, there])
  })

  it('rejects a tampered token everywhere', async () => {
    // The last character of the signature carries four significant bits, and A and Q differ in
    // them. Swapping to another letter could leave the decoded signature as it was.
    const token = (await sessionOf(ada)).access_token.replace(/.$/, (last) => (last === 'A' ? 'Q' : 'A'))
    const headers = { apikey: servers.backend.anonKey, Authorization: `Bearer ${token}` }
    const paths = ['auth/v1/user', 'rest/v1/profiles']
    const answers = await Promise.all(paths.map((path) => fetch(`${servers.addresses.backend}/${path}`, { headers })))
    // The auth routes refuse a bad token with 403, while the check in front of the tables answers
    // 401.
    expect(answers.map(({ status }) => status)).toEqual([403, 401])
    expect(await servers.backend.userOf(`Bearer ${token}`)).toBeUndefined()
  })

  it('survives a restart of the services', async () => {
    const dataFolder = join(folder, 'data')
    const before = await startServers({ dataFolder })
    const { refresh_token } = await sessionOf(await signedIn('fay@example.com', before))
    // Stopped before the second start, so that only one database at a time has the folder open.
    await before.stop()
    const after = await startServers({ dataFolder })
    // Succeeds only if the user, the session and the refresh token were all written to the data
    // folder.
    const { data } = await newClient(after).auth.refreshSession({ refresh_token })
    expect(data.user?.email).toBe('fay@example.com')
    await after.stop()
    // Two databases are opened, which takes half a minute on a busy machine.
  }, 120_000)
})

it.each(['anonKey', 'jwtAnonKey'] as const)('accepts the public key in the form %s, and no other', async (form) => {
  const client = newClient(servers, servers.backend[form])
  // Before signing in, the client sends the key as its bearer token too, so this reads as the role
  // anon.
  expect((await client.from('changelog_entries').select()).error).toBeNull()
  await client.auth.signInWithOtp({ email: 'hal@example.com' })
  const token = servers.backend.codeFor('hal@example.com') ?? ''
  expect((await client.auth.verifyOtp({ type: 'email', email: 'hal@example.com', token })).error).toBeNull()
  expect((await client.from('profiles').select()).data).toEqual([])

  // One extra character makes the key unknown, and both the table and the auth routes must then
  // refuse it.
  const wrong = newClient(servers, `${servers.backend[form]}x`)
  expect((await wrong.from('changelog_entries').select()).status).toBe(401)
  expect((await wrong.auth.signInWithOtp({ email: 'hal@example.com' })).error?.status).toBe(401)
})

describe('tables', () => {
  const idOf = async (client: SupabaseClient) => (await sessionOf(client)).user.id

  it('restrict every row to its owner', async () => {
    const id = await idOf(ada)
    const made = await ada.from('profiles').insert({ id, email: 'ada@example.com' }).select().single()
    // The region and the service mode were not sent, so these values come from the database.
    expect(made.data).toMatchObject({ id, region_preference: 'eu', service_mode: null })

    const theirs = () => ben.from('profiles')
    // Rows of others are invisible rather than forbidden: reading, updating and deleting them
    // match nothing and return empty lists without an error.
    expect((await theirs().select().eq('id', id)).data).toEqual([])
    expect((await theirs().update({ timezone: 'Europe/Paris' }).eq('id', id).select()).data).toEqual([])
    expect((await theirs().delete().eq('id', id).select()).data).toEqual([])
    expect(
      (
        await theirs()
          .insert({ id: await idOf(ben) })
          .select()
      ).status,
    ).toBe(201)
    // Writing under another user's id does fail, with Postgres's code for insufficient privilege.
    expect((await theirs().upsert({ id, email: 'ben@example.com' })).error?.code).toBe('42501')
    expect((await newClient().from('profiles').select()).error?.code).toBe('42501')
    // Proves both that ben changed nothing in ada's row and that she cannot see the one he added.
    expect((await ada.from('profiles').select()).data).toEqual([made.data])
  })

  it.each(['anon', 'authenticated', 'service_role'])('are closed to %s until a migration opens them', async (role) => {
    const { database } = servers.backend
    await database.exec('create table forgotten (id int)')
    // Left in place, this table without row security would make the later check for unprotected
    // tables fail.
    onTestFinished(async () => void (await database.exec('drop table forgotten')))
    // Even a select without columns needs the right to read the table.
    const reading = asCaller(database, { role }, (transaction) => transaction.query('select from forgotten'))
    await expect(reading).rejects.toMatchObject({ code: '42501' })
  })

  it('of others stay open in an older project, and ours stay open to its servers', async () => {
    const grants = readFileSync(new URL('./migrations/20261227090000_grants.sql', import.meta.url), 'utf8')
    // Imitates an older project inside a transaction: one table exists before the grants migration
    // runs and one is created after it, and both must keep their open grants.
    await servers.backend.database.transaction(async (transaction) => {
      await transaction.exec(`
        create table their_first (id int);
        grant all on all tables in schema public to anon, authenticated, service_role;
        alter default privileges in schema public grant all on tables to anon, authenticated, service_role;
        ${grants}
        create table their_second (id int)`)
      // The right to truncate is part of "grant all" and is not restrained by row security, so it
      // shows which roles still hold full access.
      const { rows } = await transaction.query(`
        select rolname as role, array_agg(name order by name) as open
        from pg_roles, unnest(array['profiles', 'their_first', 'their_second']) as name
        where rolname in ('anon', 'authenticated', 'service_role') and has_table_privilege(rolname, name, 'truncate')
        group by rolname order by rolname`)
      expect(rows).toEqual([
        { role: 'anon', open: ['their_first', 'their_second'] },
        { role: 'authenticated', open: ['their_first', 'their_second'] },
        { role: 'service_role', open: ['profiles', 'their_first', 'their_second'] },
      ])
      // Postgres also undoes created tables and changed grants, so nothing of this reaches the
      // other tests.
      await transaction.rollback()
    })
  })

  // Older Supabase projects grant every new table, view and function to everybody, so one forgotten line exposes all
  // accounts.
  it('leave no table, view or privileged function unprotected', async () => {
    // Lists offenders, so an empty result is a pass. Tables need row security, and views must run
    // with the caller's rights. A materialised view is always listed, as it cannot have row
    // security. Functions that run with their owner's rights must be closed to anon and have a
    // setting of their own, such as a fixed search path.
    const { rows } = await servers.backend.database.query(`
      select relname as name from pg_class
      where relnamespace = 'public'::regnamespace and case relkind
        when 'r' then not relrowsecurity
        when 'v' then not coalesce('security_invoker=true' = any (reloptions), false)
        else relkind = 'm'
      end
      union all
      select proname from pg_proc
      where pronamespace = 'public'::regnamespace and prosecdef
        and (has_function_privilege('anon', oid, 'execute') or proconfig is null)`)
    expect(rows).toEqual([])
  })

  it('return the error codes that the application handles', async () => {
    const id = await idOf(ada)
    const nobody = await ada.from('profiles').select().eq('id', crypto.randomUUID()).single()
    expect([nobody.status, nobody.error?.code]).toEqual([406, 'PGRST116'])
    // Violates the unique id, because ada's profile exists since the ownership test.
    const twice = await ada.from('profiles').insert({ id })
    expect([twice.status, twice.error?.code]).toEqual([409, '23505'])
    // SQL inside a column name must be taken as the name of an unknown column, here and in the
    // update below.
    expect((await ada.from('profiles').select('id; drop table profiles')).error?.code).toBe('42703')
    expect((await ada.from('profiles').update({ 'id" = null --': 1 }).eq('id', id)).error?.code).toBe('PGRST204')
    expect((await ada.from('auth.users').select()).error?.code).toBe('PGRST205')
    // A delete without any filter is refused instead of emptying the table.
    expect((await ada.from('settings').delete()).error?.code).toBe('21000')
    // Every plain JavaScript object inherits a property called "constructor", so a careless lookup
    // of operators would accept this one.
    expect((await ada.from('profiles').select().filter('id', 'constructor', id)).error?.code).toBe('PGRST100')
  })

  it('filter, sort, page and merge', async () => {
    const user_id = await idOf(ada)
    // The three days get 0, 10 and 20 words.
    const days = ['2026-01-01', '2026-01-02', '2026-01-03'].map((date, i) => ({ user_id, date, words_today: i * 10 }))
    await ada.from('daily_user_stats').insert(days)
    // Meets the existing row of that day and replaces its 10 with 99.
    await ada.from('daily_user_stats').upsert({ user_id, date: '2026-01-02', words_today: 99 })
    const table = () => ada.from('daily_user_stats').select('date, words_today')
    const words = async (query: PromiseLike<{ data: { words_today: number }[] | null }>) =>
      (await query).data?.map((row) => row.words_today)

    expect(await words(table().gte('date', '2026-01-02').order('date', { ascending: false }))).toEqual([20, 99])
    expect(await words(table().order('words_today').limit(1))).toEqual([0])
    expect(await words(table().in('date', ['2026-01-01', '2026-01-03']).order('date'))).toEqual([0, 20])
    // Without the 0, the days hold 99 and 20; the range starts at index 1 and so skips the 99.
    expect(await words(table().neq('words_today', 0).order('date').range(1, 5))).toEqual([20])
    expect(await words(table().is('date', null))).toEqual([])

    // Two rows match where exactly one is demanded, so the update must fail as a whole; the next
    // query finds no row with the value 1.
    const two = await ada.from('daily_user_stats').update({ words_today: 1 }).gt('words_today', 0).select().single()
    expect(two.error?.code).toBe('PGRST116')
    expect(await words(table().eq('words_today', 1))).toEqual([])
  })
})

describe('procedures', () => {
  it("write only the caller's rows", async () => {
    const usage = { p_provider: 'openai', p_model: 'whisper-1', p_usage_kind: 'transcription', p_status: 'success' }
    const numbers = { p_duration_seconds: 4.5, p_word_count: 9, p_token_count: 0, p_cost_usd: 0.01 }
    const call = { ...usage, ...numbers, p_error_code: null, p_latency_ms: null }
    const { data: id } = await ada.rpc('log_byok_usage', call)
    expect((await ada.from('byok_usage').select('id, duration_seconds')).data).toEqual([{ id, duration_seconds: 4.5 }])
    expect((await ben.from('byok_usage').select()).data).toEqual([])
    // The same call without a signed-in user is refused.
    expect((await newClient().rpc('log_byok_usage', call)).status).toBe(401)
  })

  it('accept lists, return nothing and reject unknown input', async () => {
    const answer = (...p_answers: string[]) =>
      ada.rpc('save_onboarding_survey_answer', {
        p_question: 'primary_use',
        p_answers,
        p_platform: null,
        p_app_version: null,
      })
    expect(await answer('email', 'code')).toMatchObject({ error: null, data: null })
    // The code of an exception raised inside a procedure, here for an answer it does not know.
    expect((await answer('cooking')).error?.code).toBe('P0001')
    expect((await ada.rpc('no_such_procedure')).error?.code).toBe('PGRST202')
  })

  it('restore archived usage once', async () => {
    // The archive names its owner by address, not by user id. The 90 seconds reappear below as 1.5
    // minutes.
    await servers.backend.database.query(
      `insert into archived_usage_stats (email, created_at, kind, seconds, word_count)
       values ('ada@example.com', '2026-01-05 10:00Z', 'dictation', 90, 200)`,
    )
    // Ben asks first, which must neither give him ada's usage nor use it up for her.
    expect((await ben.rpc('restore_my_archived_usage_stats')).data).toBe(false)
    expect((await ada.rpc('restore_my_archived_usage_stats')).data).toBe(true)
    expect((await ada.rpc('restore_my_archived_usage_stats')).data).toBe(false)
    const { data } = await ada.from('daily_usage_summary').select('usage_day, minutes_today, files_today')
    expect(data).toEqual([{ usage_day: '2026-01-05', minutes_today: 1.5, files_today: 0 }])
    expect((await ben.from('daily_usage_summary').select()).data).toEqual([])
  })
})

it('deletes an account and all its data', async () => {
  // The test of wrong guesses used this address too, but ended with a right code, which clears the
  // count.
  const gus = await signedIn('gus@example.com')
  const { access_token, user } = await sessionOf(gus)
  await gus.from('profiles').insert({ id: user.id })
  const path = '/functions/v1/delete-account'
  const remove = (token: string) =>
    fetch(servers.addresses.backend + path, { method: 'POST', headers: { Authorization: `Bearer ${token}` } })
  // Neither public key stands for a user, although the second one is a properly signed token.
  for (const key of [servers.backend.anonKey, servers.backend.jwtAnonKey]) expect((await remove(key)).status).toBe(401)
  const { headers } = await servers.backend.routes.request(path, { method: 'OPTIONS' })
  expect(headers.get('Access-Control-Allow-Headers')).toContain('authorization')
  expect((await remove(access_token)).status).toBe(200)
  // The token still has a valid signature, so the table answers with an empty list rather than a
  // 401.
  expect((await gus.from('profiles').select()).data).toEqual([])
  expect((await gus.auth.getUser()).data.user).toBeNull()
})

it('serves public files without authentication', async () => {
  // Plain fetch sends no API key, unlike the client.
  const file = (path: string) => fetch(`${servers.addresses.backend}/storage/v1/object/public/${path}`)
  expect(await (await file('versions/latest-mac.yml')).text()).toBe('version: 2.0.0')
  expect((await file('versions/missing')).status).toBe(404)
})
