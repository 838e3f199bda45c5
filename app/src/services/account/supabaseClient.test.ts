/*
 * Exercises the account modules together against a test backend and a simulated device with a
 * credential store. A test signs in through a main window, then opens further windows, moves the
 * clock, cuts the connection or steers single answers, and checks both the window's session and
 * the stored one. Windows share the device but no module state, so a session can pass between them
 * only through the store.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestDevice, startTestBackend, type TestBackend } from '../../../testing/testBackend'
import { patiently } from '../../../testing/testRealTime'

const EMAIL = 'ada@example.com'
let servers: TestBackend
let device: ReturnType<typeof openTestDevice>

beforeAll(async () => {
  servers = await startTestBackend()
})
afterAll(() => servers.stop())
beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  device = openTestDevice(servers)
})
// Some tests steer answers without a `times` limit. The backend outlives each test, so these must
// be forgotten here or they would reach the next one.
afterEach(() => {
  servers.steering.forget()
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

/** Fresh instances of the account modules, as in a newly opened window. */
async function openWindow({ isMain = true } = {}) {
  vi.resetModules()
  const { ownSavedSession } = await import('./savedSession')
  // Has to come before the first connection, which takes its right to refresh from this ownership.
  if (isMain) ownSavedSession()
  return import('./supabase')
}

async function signIn() {
  const main = await openWindow()
  await main.sendEmailOtp(EMAIL)
  const { error } = await main.verifyEmailOtp({ email: EMAIL, token: servers.codeFor(EMAIL) })
  expect(error).toBeNull()
  return main
}

const emailIn = async ({ getSession }: Awaited<ReturnType<typeof openWindow>>) =>
  (await getSession()).session?.user.email
/**
 * Fakes only `Date`, so timers and requests still run in real time. For example, 120 minutes puts
 * the clock 7,200,000 ms ahead.
 */
const later = (minutes: number) => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 })

describe('the saved session', () => {
  it('restores the user after a restart, even if its token has expired', async () => {
    await signIn()
    expect(await emailIn(await openWindow())).toBe(EMAIL)
    later(120)
    expect(await emailIn(await openWindow())).toBe(EMAIL)
    // Opened once more to show that the refreshed session was saved, not just held by the previous
    // window.
    expect(await emailIn(await openWindow())).toBe(EMAIL)
  })

  const page = '<!DOCTYPE html><title>Hotel Wi-Fi</title>'
  // None of these bodies has a code that matches `ENDINGS`. A page that is not JSON counts as an
  // empty object, and a 200 without tokens is no session. Each becomes a network error, after
  // which the client keeps the session and tries again; `times: 1` lets that second attempt
  // through.
  it.each([
    ['the server fails', 500, { msg: 'Not now' }],
    ['there are too many requests', 429, { msg: 'Not now' }],
    ['the project is over its quota', 402, { message: 'Payment required' }],
    ['the public key has changed', 401, { message: 'Invalid API key' }],
    ['a log-in page answers', 403, page],
    ['a log-in page answers with success', 200, page],
    ['something else answers', 200, {}],
  ])('survives a refresh when %s', async (_reason, status, body) => {
    const main = await signIn()
    later(120)
    servers.steering.tell({ path: '/backend/auth/v1/token', times: 1, answer: { status, body } })
    expect(await emailIn(main)).toBe(EMAIL)
    expect(device.vudedirAuth.clearSecureSession).not.toHaveBeenCalled()
  })

  it('is refreshed again when the first request is never answered', async () => {
    const main = await signIn()
    later(120)
    servers.steering.tell({ path: '/backend/auth/v1/token', times: 1, delay: 60_000 })
    // The argument is evaluated before the one-time value is set, so it still creates a real
    // signal. The first refresh gets this 100 ms limit instead of ten seconds, and the retry gets
    // the normal one.
    vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.timeout(100))
    expect(await emailIn(main)).toBe(EMAIL)
  })

  // `error_code` takes precedence, so the numeric `code` of the first body is ignored.
  // `refresh_token_already_used` and `session_expired` both match `ENDINGS`, and the refusal is
  // passed on to the client.
  it.each([
    ['{ error_code }', { code: 400, error_code: 'refresh_token_already_used', msg: 'Already Used' }],
    ['{ code }', { code: 'session_expired', message: 'Session Expired' }],
  ])('ends when the sign-in server refuses its token, written as %s', async (_form, body) => {
    const main = await signIn()
    later(120)
    servers.steering.tell({ path: '/backend/auth/v1/token', times: 1, answer: { status: 400, body } })
    expect(await emailIn(main)).toBeUndefined()
    expect(device.kept.session).toBeNull()
  })

  // Concurrent calls share one `hydration` promise, and the third call finds `isHydrated` set.
  it('is read only once when there is none, even by concurrent calls', async () => {
    const { ensureSupabaseSessionHydrated } = await openWindow()
    const [one, other] = await Promise.all([ensureSupabaseSessionHydrated(), ensureSupabaseSessionHydrated()])
    await ensureSupabaseSessionHydrated()
    expect(one).toBe(other)
    expect(device.vudedirAuth.getSecureSession).toHaveBeenCalledTimes(1)
  })

  it('is read again after a time-out, but not after a refusal', async () => {
    await signIn()
    const main = await openWindow()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    // This read never settles, so only the time limit can end it. `hydrate` then leaves
    // `isHydrated` false, and the next call reads the store again.
    device.vudedirAuth.getSecureSession.mockReturnValueOnce(new Promise(() => {}))
    const first = main.ensureSupabaseSessionHydrated()
    await vi.advanceTimersByTimeAsync(3000)
    await first
    vi.useRealTimers()
    expect(await emailIn(main)).toBe(EMAIL)

    // An error other than a time-out marks the owner's connection as hydrated, so the second call
    // below must not touch the store.
    device.kept.session = { access_token: 'a.b.c', refresh_token: 'unknown' }
    const refused = await openWindow()
    expect(await emailIn(refused)).toBeUndefined()
    device.vudedirAuth.getSecureSession.mockClear()
    expect(await emailIn(refused)).toBeUndefined()
    expect(device.vudedirAuth.getSecureSession).not.toHaveBeenCalled()
  })
})

it('ends the session at the backend when the user signs out', async () => {
  const main = await signIn()
  // Noted now, because signing out empties the store.
  const authorization = `Bearer ${device.kept.session?.access_token}`
  expect(await servers.backend.userOf(authorization)).toBeDefined()
  await main.signOut()
  expect(await servers.backend.userOf(authorization)).toBeUndefined()
})

it('refreshes once and retries when the backend rejects a token that looks valid', async () => {
  const main = await signIn()
  const before = device.kept.session
  const expired = { status: 401, body: { code: 'PGRST303', message: 'JWT expired' } }
  servers.steering.tell({ path: '/backend/rest', times: 1, answer: expired })
  expect((await main.getProfile(true)).profile?.email).toBe(EMAIL)
  expect(device.kept.session?.refresh_token).not.toBe(before?.refresh_token)

  device.vudedirAuth.saveSecureSession.mockClear()
  // Without `times`, the retry is rejected too. It bypasses `sendWithFreshToken`, so its 401 is
  // returned as it is, and the single save proves a single refresh.
  servers.steering.tell({ path: '/backend/rest', answer: expired })
  expect((await main.getProfile(true)).error).toMatchObject({ code: 'PGRST303' })
  expect(device.vudedirAuth.saveSecureSession).toHaveBeenCalledTimes(1)
})

it('reports a sign-out that the credential store refused, and still ends the session at the backend', async () => {
  const main = await signIn()
  const authorization = `Bearer ${device.kept.session?.access_token}`
  // `signOut` already holds the ended session when clearing the store fails, so it can still
  // revoke it.
  device.vudedirAuth.clearSecureSession.mockResolvedValue(false)
  expect((await main.signOut()).error).toBeInstanceOf(Error)
  expect(await servers.backend.userOf(authorization)).toBeUndefined()
})

describe('signing out while offline', () => {
  it.each([
    ['a fresh', 0],
    ['an expired', 120],
  ])('stays in effect with %s token', async (_token, minutes) => {
    const main = await signIn()
    later(minutes)
    const connect = servers.disconnect()
    expect(await main.signOut()).toEqual({ error: null })
    expect(device.kept.session).toBeNull()

    connect()
    expect(await emailIn(main)).toBeUndefined()
    expect(await emailIn(await openWindow())).toBeUndefined()
  })

  // The expired token makes hydration send a refresh, while the fresh one leads to a user lookup.
  // `overtake` must invalidate either kind.
  it.each([
    ['a refresh', 'token', 120],
    ['the check of the saved session', 'user', 0],
  ])('stays in effect when the response to %s arrives later', async (_request, path, minutes) => {
    await signIn()
    later(minutes)
    servers.steering.tell({ path: `/backend/auth/v1/${path}`, delay: 100 })
    const main = await openWindow()
    const requests = vi.spyOn(globalThis, 'fetch')
    void main.ensureSupabaseSessionHydrated()
    // The request has to be in flight before the sign-out, or nothing would be overtaken.
    await vi.waitFor(() => expect(requests).toHaveBeenCalled(), patiently)
    await main.signOut()
    await device.settle()
    expect(device.kept.session).toBeNull()
    expect((await main.getSupabaseClient().auth.getSession()).data.session).toBeNull()
  })

  it('lets the next account sign in while the backend request is still pending', async () => {
    const main = await signIn()
    const ben = 'ben@example.com'
    await main.sendEmailOtp(ben)
    servers.steering.tell({ path: '/backend/auth/v1/logout', delay: 500 })
    const signingOut = main.signOut()
    // The store is emptied before the slow revocation starts. Ben signs in during that gap, and
    // the rest of Ada's sign-out must not clear his session.
    await vi.waitFor(() => expect(device.kept.session).toBeNull(), patiently)
    await main.verifyEmailOtp({ email: ben, token: servers.codeFor(ben) })
    await signingOut
    expect(await emailIn(await openWindow())).toBe(ben)
  })

  it('leaves the client usable for the next account', async () => {
    const main = await signIn()
    const connect = servers.disconnect()
    await main.signOut()
    connect()
    await main.sendEmailOtp('ben@example.com')
    await main.verifyEmailOtp({ email: 'ben@example.com', token: servers.codeFor('ben@example.com') })
    expect(await emailIn(main)).toBe('ben@example.com')
    // Also shows that user lookups are no longer answered with a refusal once `endSession` has
    // finished.
    expect((await main.getCurrentUser()).user?.email).toBe('ben@example.com')
  })
})

describe('another window', () => {
  it('uses the session without ever refreshing, saving or clearing it', async () => {
    const main = await signIn()
    const other = await openWindow({ isMain: false })
    device.vudedirAuth.saveSecureSession.mockClear()
    expect(await emailIn(other)).toBe(EMAIL)

    // A token that lasts an hour has 60,000 ms left now, less than `REFRESH_MARGIN_MS` (90,000).
    // This window may not refresh it, so it drops the session from memory only.
    later(59)
    expect(await emailIn(other)).toBeUndefined()
    expect((await other.getSupabaseClient().auth.getSession()).data.session).toBeNull()
    expect(device.vudedirAuth.saveSecureSession).not.toHaveBeenCalled()
    expect(device.vudedirAuth.clearSecureSession).not.toHaveBeenCalled()

    // The main window refreshes and saves the session, and the other one then picks it up from the
    // store.
    expect(await emailIn(main)).toBe(EMAIL)
    expect(await emailIn(other)).toBe(EMAIL)
  })

  it("follows the main window's account switch and sign-out", async () => {
    const main = await signIn()
    const other = await openWindow({ isMain: false })
    expect(await emailIn(other)).toBe(EMAIL)
    await main.sendEmailOtp('ben@example.com')
    await main.verifyEmailOtp({ email: 'ben@example.com', token: servers.codeFor('ben@example.com') })
    // A window that is not the owner compares the stored access token with its own on every call,
    // so it notices the switch without being told.
    expect(await emailIn(other)).toBe('ben@example.com')
    await main.signOut()
    expect(await emailIn(other)).toBeUndefined()
  })
})
