/*
 * Exercises sign-in, restored sessions, device mode, profile loading and service modes by running
 * the real page modules against a test backend and a simulated device. The backend is started once
 * and shared by the tests, while the device is opened anew before each test and carries storage
 * and the saved session from one window to the next. Opening a window again within a test
 * therefore stands for restarting the application. Failures are produced by steering the server's
 * answers, cutting its connection or editing what the device keeps. Results are read from the
 * store, from the summaries sent to the main process, from storage and from the database.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestDevice, startTestBackend, type TestBackend } from '../../../testing/testBackend'
import { patiently } from '../../../testing/testRealTime'
import * as outbox from '../../services/cloud/liveUsageOutbox'
import type { AuthDeepLinkPayload } from '../../shared/signIn'

const EMAIL = 'ada@example.com'
let servers: TestBackend
let device: ReturnType<typeof openTestDevice>

beforeAll(async () => {
  // Never restored: pages from earlier tests may still log.
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  servers = await startTestBackend()
})
afterAll(() => servers.stop())
beforeEach(() => {
  device = openTestDevice(servers, {
    // These four stubs are what the analytics forwarding calls as soon as somebody is signed in.
    // An empty backlog and an unsupported accessibility status leave it nothing to log.
    onMainAnalyticsEvent: () => () => {},
    setMainAnalyticsReady: () => {},
    drainMainAnalyticsEvents: async () => [],
    getAccessibilityStatus: async () => ({ supported: false }),
    shell: { openExternal: async () => ({ success: false, error: 'What the system says about it' }) },
  })
  // The profile code listens for `visibilitychange` on the document, hence the real EventTarget
  // underneath.
  vi.stubGlobal('document', Object.assign(new EventTarget(), { visibilityState: 'visible', documentElement: {} }))
})
afterEach(async () => {
  servers.steering.forget()
  // Real timers return before the device settles, because nobody would advance faked ones any
  // more. The stubbed globals go last, since page code that is still finishing uses them.
  vi.useRealTimers()
  await device.settle()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

/** Loads the main window's page, as at application start. */
async function openMainWindow() {
  // Makes the imports below evaluate new module instances, so the store and the module-level
  // variables start from their initial state. A test that imports another page module must do so
  // after this call, or it would get an instance tied to a different store.
  vi.resetModules()
  const { setupUiTranslations } = await import('../i18n/uiLanguage')
  const { uiTranslations } = await import('../i18n/uiTranslations')
  setupUiTranslations(uiTranslations)
  const { managedCloudAddresses } = await import('../../shared/serviceAddresses')
  // Changed in place before the controller is imported. Both regions lead to the same test server,
  // so a wrong region does not show up as a failed request.
  Object.assign(managedCloudAddresses, { eu: servers.addresses.cloud, us: servers.addresses.cloud })
  const { setupAuthController } = await import('./authController')
  const { authStore } = await import('./authStore')
  const email = await import('./emailSignIn')
  setupAuthController()
  // The setup above registers the link handler, and the mock's last call belongs to this newest
  // window. Calling the handler directly stands for the main process delivering a link.
  const followLink = device.vudedirAuth.onDeepLink.mock.lastCall?.[0] as (link: AuthDeepLinkPayload) => Promise<void>
  return {
    ...email,
    followLink,
    state: () => authStore.get(),
    status: () => authStore.get().authState.status,
    reaches: (status: string) => vi.waitFor(() => expect(authStore.get().authState.status).toBe(status), patiently),
    // The mock belongs to the device and not to the window. Until a new window has sent its first
    // summary, this would still return the last one from the window before it.
    summary: () => device.vudedirAuth.updateState.mock.lastCall?.[0],
    account: await import('../../services/account/supabase'),
  }
}

/** Accepts the terms on the sign-in screen and signs in with a code. */
async function signIn(address = EMAIL) {
  const main = await openMainWindow()
  await main.reaches('needs-email')
  // Must be stored before the code is verified: the first profile load after the sign-in copies
  // this time into the profile and then removes it.
  device.page.localStorage.setItem('vudedir_legal_accepted_at', '2026-01-02T03:04:05Z')
  await main.handleRequestOtp(address)
  await main.handleVerifyOtp(servers.codeFor(address))
  // Waits for the summary and not for the status, which turns `authenticated` as soon as the
  // session is applied. Without a profile the summary is still `onboarding` at that point.
  await vi.waitFor(() => expect(main.summary()).toBe('authenticated'), patiently)
  return main
}

const namespace = () => device.page.localStorage.getItem('vudedir-active-namespace')

it('shows a translated error when the browser does not open', async () => {
  const main = await openMainWindow()
  await main.reaches('needs-email')
  const { handleContinueWithGoogle } = await import('./browserSignIn')
  // The stubbed `openExternal` fails with a text of its own. The user must get the translated
  // message in its place.
  await handleContinueWithGoogle()
  expect(main.state().authState).toMatchObject({
    status: 'needs-email',
    error: 'Unable to start browser sign-in.',
  })
})

describe('signing in with a code', () => {
  it('completes the profile, and survives a restart until the user signs out', async () => {
    const main = await signIn()
    const { profile, cloudAccount } = main.state()
    // The sign-in screen supplied only the acceptance time. The service mode and the region are
    // the defaults that the profile code fills in when both are empty.
    expect(profile).toMatchObject({ id: cloudAccount, service_mode: 'cloud-managed', region_preference: 'eu' })
    // Going through Date makes the comparison independent of how the database formats the time. A
    // missing value becomes 1970 and fails the comparison.
    expect(new Date(profile?.tos_accepted_at ?? 0).toISOString()).toBe('2026-01-02T03:04:05.000Z')
    expect(device.page.localStorage.getItem('vudedir_legal_accepted_at')).toBeNull()
    expect(namespace()).toBe(`user-${cloudAccount}`)

    const again = await openMainWindow()
    // Start-up has not finished here, so a restarted window first reports `locked`, even though
    // the previous one ended on `authenticated`.
    expect(again.summary()).toBe('locked')
    await again.reaches('authenticated')
    await again.account.signOut()
    expect(again.state()).toMatchObject({ authState: { status: 'needs-email', error: '' }, profile: null })
    expect([namespace(), again.summary()]).toEqual(['anon', 'locked'])
    // A third window shows that neither the saved session nor the device profile outlived the
    // sign-out; either would have led to another status.
    await (await openMainWindow()).reaches('needs-email')
  })

  it('ends on sign-out even with requests in flight', async () => {
    const main = await signIn()
    // Holding back the logout answer lets the profile update overlap with the sign-out. Its answer
    // must not bring back the profile or the copy on the device.
    servers.steering.tell({ path: '/backend/auth/v1/logout', delay: 100 })
    const updating = main.account.updateProfile({ timezone: 'Europe/Paris' })
    await Promise.all([main.account.signOut(), updating])
    expect(main.state()).toMatchObject({ authState: { status: 'needs-email' }, profile: null })
    expect(device.page.localStorage.getItem('vudedir-device-profile')).toBeNull()
  })

  it('shows the error and stays on the same step', async () => {
    const main = await openMainWindow()
    await main.reaches('needs-email')
    // Applies to a single request, so the next one reaches the real backend again.
    const refuse = (status: number, body: unknown) =>
      servers.steering.tell({ path: '/backend/auth/v1/otp', times: 1, answer: { status, body } })
    // Both refusals carry the same status and `error_code`, so only the message can tell a short
    // wait from an exhausted quota.
    for (const [msg, text] of [
      ['Only after 43 seconds', 'That was too soon. Wait a minute and try again.'],
      ['email rate limit exceeded', 'No more sign-in codes can be sent at the moment. Try again in an hour.'],
    ]) {
      refuse(429, { code: 429, error_code: 'over_email_send_rate_limit', msg })
      await main.handleRequestOtp(EMAIL)
      expect(main.state().authState.error).toBe(text)
    }

    // An HTML page did not come from the sign-in service itself, so it is reported like a missing
    // connection and not as a refusal.
    refuse(403, '<!DOCTYPE html>')
    await main.handleRequestOtp(EMAIL)
    expect(main.state().authState.error).toContain('Vudedir cannot be reached')

    const connect = servers.disconnect()
    await main.handleRequestOtp(EMAIL)
    const unreachable = 'Vudedir cannot be reached. Check your connection and try again.'
    expect(main.state().authState).toEqual({ status: 'needs-email', email: EMAIL, error: unreachable })
    connect()
    await main.handleRequestOtp(EMAIL)
    await main.handleVerifyOtp('wrong')
    const wrong = 'Invalid or expired code.'
    expect(main.state().authState).toEqual({ status: 'code-sent', email: EMAIL, error: wrong })
    const code = servers.codeFor(EMAIL)
    // A page of HTML and a session whose user has no id both arrive as successful answers. Neither
    // may sign anybody in, and the user stays on the code step with an error to act on. The
    // replaced answers leave the code itself unused.
    for (const body of ['<!DOCTYPE html>', { access_token: 'a', refresh_token: 'b', user: {} }]) {
      servers.steering.tell({ path: '/backend/auth/v1/verify', times: 1, answer: { body } })
      await main.handleVerifyOtp(code)
      expect(main.state().authState).toEqual({ status: 'code-sent', email: EMAIL, error: unreachable })
    }
    servers.disconnect()
    await main.handleVerifyOtp(code)
    expect(main.state().authState).toEqual({ status: 'code-sent', email: EMAIL, error: unreachable })
  })
})

describe('offline', () => {
  it('opens the last account immediately and restores its session later', async () => {
    await signIn()
    const connect = servers.disconnect()
    // Start-up reads `onLine` once, at its beginning. When it is false, the fallback timer runs
    // with 0 instead of 5000 ms, which is why device mode opens at once.
    vi.stubGlobal('navigator', { ...navigator, onLine: false })
    const main = await openMainWindow()
    await main.reaches('device')
    expect(main.state().authState.cloudSession).toBe('offline')
    expect(main.summary()).toBe('authenticated')
    const summaries = device.vudedirAuth.updateState.mock.calls.length

    connect()
    vi.stubGlobal('navigator', { ...navigator, onLine: true })
    // The event is repeated because a retry that fails is not followed by another until the next
    // event or the minute timer, and an event during a running retry is ignored.
    await vi.waitFor(() => {
      device.page.dispatchEvent(new Event('online'))
      expect(main.status()).toBe('authenticated')
    }, patiently)
    await vi.waitFor(() => expect(main.state().isProfileLoading).toBe(false), patiently)
    // Dictation was never blocked in between.
    const later = device.vudedirAuth.updateState.mock.calls.slice(summaries)
    // Flattening the argument lists into a set exposes even a brief `locked` or `onboarding`
    // between device mode and the loaded profile.
    expect(new Set(later.flat())).toEqual(new Set(['authenticated']))
  })

  it('lets the user go back from the sign-in screen, which goes on trying the saved session', async () => {
    await signIn()
    // Here `onLine` is left alone and only the server is gone, so `offline` comes from the failed
    // restore and not from the immediate fallback.
    const connect = servers.disconnect()
    const main = await openMainWindow()
    await main.reaches('device')
    const account = namespace()
    const { handleSignInFromDevice, handleReturnToDevice } = await import('./accountSession')

    handleSignInFromDevice()
    expect([main.status(), main.summary(), namespace()]).toEqual(['needs-email', 'locked', 'anon'])
    handleReturnToDevice()
    expect(main.state().authState).toMatchObject({ status: 'device', cloudSession: 'offline' })
    expect([main.summary(), namespace()]).toEqual(['authenticated', account])

    // The sign-in screen stays open this time. Because it was entered from device mode, the saved
    // session is still retried there, and success signs the user in without a code.
    handleSignInFromDevice()
    connect()
    await vi.waitFor(() => {
      device.page.dispatchEvent(new Event('online'))
      expect(main.status()).toBe('authenticated')
    }, patiently)
  })

  it('opens the last account when start-up is slow', async () => {
    await signIn()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    // A promise that never settles keeps start-up waiting, so only the fallback timer can change
    // the status. It is set to 5000 ms: at 4999 the window is still loading, and one more
    // millisecond opens device mode.
    device.vudedirAuth.getSecureSession.mockReturnValue(new Promise(() => {}))
    const main = await openMainWindow()
    await vi.advanceTimersByTimeAsync(4999)
    expect(main.status()).toBe('loading')
    await vi.advanceTimersByTimeAsync(1)
    expect(main.state().authState).toMatchObject({ status: 'device', cloudSession: 'slow-network' })
  })

  it('keeps the device usable when the backend has ended the session', async () => {
    await signIn()
    // Ends the session on the server only; the device still holds its tokens and learns of this
    // when it tries to use them.
    await servers.backend.database.query('delete from auth.sessions')
    const main = await openMainWindow()
    await main.reaches('device')
    expect(main.state().authState.cloudSession).toBe('signed-out')
    expect(device.kept.session).toBeNull()
  })

  it('opens the last account when the sign-in server’s answer names no account', async () => {
    await signIn()
    servers.steering.tell({ path: '/backend/auth/v1/user', answer: { body: {} } })
    const main = await openMainWindow()
    await main.reaches('device')
    // An answer without an account does not prove that the session is over, so the saved session
    // has to survive for a later try.
    expect(device.kept.session).not.toBeNull()
  })

  it('stays signed out after a sign-out that never reached the backend', async () => {
    const main = await signIn()
    const connect = servers.disconnect()
    // The backend never hears of this sign-out and would still accept the session. The next window
    // must stay signed out because of what was removed from the device.
    await main.account.signOut()
    expect(main.status()).toBe('needs-email')
    connect()
    const again = await openMainWindow()
    await again.reaches('needs-email')
    expect(again.summary()).toBe('locked')
  })
})

describe('a saved access token that looks valid but is rejected', () => {
  beforeEach(async () => {
    await signIn()
    await device.settle()
    // The extra characters spoil the signature but leave the readable part with its expiry time
    // intact, so only the server can tell that the token is no good. Settling first keeps a save
    // still under way from overwriting the change.
    if (device.kept.session) device.kept.session.access_token += 'AAAA'
  })

  it('is refreshed', async () => {
    const main = await openMainWindow()
    await main.reaches('authenticated')
    expect(await servers.backend.userOf(`Bearer ${device.kept.session?.access_token}`)).toBeDefined()
  })

  it('ends the cloud session when the refresh token is refused too', async () => {
    await servers.backend.database.query('delete from auth.sessions')
    const main = await openMainWindow()
    await main.reaches('device')
    await device.settle()
    // Losing the cloud session does not take the device profile with it, so the account's data
    // stays open in device mode.
    expect(main.state()).toMatchObject({ authState: { cloudSession: 'signed-out' }, profile: { email: EMAIL } })
    expect(device.kept.session).toBeNull()
  })
})

describe('a profile that cannot be loaded', () => {
  const failProfiles = () =>
    servers.steering.tell({ path: '/backend/rest/v1/profiles', answer: { status: 500, body: { message: 'Down' } } })

  it.each([
    ['after a while', () => vi.advanceTimersByTime(15_000)],
    ['when the network is back', () => device.page.dispatchEvent(new Event('online'))],
  ])('is replaced by the device profile, and loaded %s', async (_when, trigger) => {
    await signIn()
    await device.settle()
    // The shared profile from the previous window would make the load unnecessary.
    device.page.localStorage.removeItem('vudedir_auth_shared_state')
    const mend = failProfiles()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const main = await openMainWindow()
    await main.reaches('authenticated')
    await vi.waitFor(() => expect(main.summary()).toBe('authenticated'), patiently)
    // The copy kept on the device lacks `timezone`, so this property tells a loaded profile from
    // the cached one, here and in later tests.
    expect(main.state().profile).not.toHaveProperty('timezone')

    mend()
    trigger()
    await vi.waitFor(() => expect(main.state().profile).toHaveProperty('timezone'), patiently)
  })

  it('is replaced by the device profile when there is no answer', async () => {
    await signIn()
    await device.settle()
    device.page.localStorage.removeItem('vudedir_auth_shared_state')
    // The answer starts but never ends, so the load gets neither a profile nor an error until a
    // time limit stops it. The device profile can take over only after that, within the 10 seconds
    // advanced below.
    servers.steering.tell({ path: '/backend/rest/v1/profiles', stallsAfterBytes: 1 })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const main = await openMainWindow()
    await main.reaches('authenticated')
    expect(main.summary()).toBe('onboarding')
    await vi.advanceTimersByTimeAsync(10_000)
    await vi.waitFor(() => expect(main.summary()).toBe('authenticated'), patiently)
    servers.steering.breakStalled()
  })

  it('does not move an EU account’s dictations to another region', async () => {
    await signIn()
    await device.settle()
    device.page.localStorage.removeItem('vudedir_auth_shared_state')
    failProfiles()
    const main = await openMainWindow()
    await vi.waitFor(() => expect(main.summary()).toBe('authenticated'), patiently)

    const { getPreferredRegion } = await import('../../services/settings/cloudSettings')
    expect(await getPreferredRegion()).toBe('eu')

    // Signing out removes the device profile, so the second sign-in has no profile at all. The
    // region must then come from the setting that outlives a sign-out.
    await main.account.signOut()
    await main.handleRequestOtp(EMAIL)
    await main.handleVerifyOtp(servers.codeFor(EMAIL))
    expect(main.state()).toMatchObject({ authState: { status: 'authenticated' }, profile: null })
    expect(await getPreferredRegion()).toBe('eu')
  })

  it('is not replaced by the device profile of another account', async () => {
    await signIn()
    await device.settle()
    // Without a saved session but with a device profile, the next window opens in device mode as
    // the first account. The second account then signs in from there.
    device.kept.session = null
    const main = await openMainWindow()
    await main.reaches('device')
    failProfiles()
    await main.handleRequestOtp('ben@example.com')
    await main.handleVerifyOtp(servers.codeFor('ben@example.com'))
    await device.settle()
    expect(main.state()).toMatchObject({ authState: { status: 'authenticated' }, profile: null })

    // Had the first account's device profile survived the other sign-in, this window would open
    // its data in device mode instead of asking for an email address.
    device.kept.session = null
    await (await openMainWindow()).reaches('needs-email')
    expect(namespace()).toBe('anon')
  })
})

describe('a service mode that the profile has not taken', () => {
  const PROFILES = '/backend/rest/v1/profiles'
  // Imported at the time of the call, so that the switch works on the window opened last.
  const chooseOwnKey = async () => (await import('../pages/ServiceModes/serviceModeSwitch')).enterOwnKeyMode()
  const chooseCloud = async () => (await import('../pages/ServiceModes/serviceModeSwitch')).enterCloudMode('eu')
  const mode = () => device.page.localStorage.getItem('vudedir-device-provider-mode')
  // Queries the database directly, so steered failures of the profile requests do not affect it.
  // The profile says `cloud-managed` where the device's own setting says `cloud`.
  const storedMode = async () => {
    const sql = 'select service_mode from public.profiles where email = $1'
    const { rows } = await servers.backend.database.query<{ service_mode: string }>(sql, [EMAIL])
    return rows[0]?.service_mode
  }

  it('stands on this computer and for this account, and is written at a later start', async () => {
    await signIn()
    await device.settle()
    const answer = { status: 500, body: { message: 'Down' } }
    // Only writes fail. Loading the profile still works, and the load must not replace the choice
    // made on this computer with the older stored mode.
    const mend = servers.steering.tell({ path: PROFILES, method: 'PATCH', answer })
    await chooseOwnKey()
    const again = await openMainWindow()
    await vi.waitFor(() => expect(again.state().profile).toHaveProperty('timezone'), patiently)
    await device.settle()
    expect([mode(), await storedMode()]).toEqual(['bring-your-key', 'cloud-managed'])

    mend()
    await again.account.signOut()
    // Another account signing in must get its own mode, and the first account's unwritten choice
    // must still be there when that account returns.
    const ben = await signIn('ben@example.com')
    await vi.waitFor(() => expect(mode()).toBe('cloud'), patiently)
    await ben.account.signOut()
    await signIn()
    await vi.waitFor(() => expect(mode()).toBe('bring-your-key'), patiently)
    expect(await storedMode()).toBe('bring-your-key')
  })

  it('is not the mode that another account left here', async () => {
    const ada = await signIn()
    await chooseCloud()
    await device.settle()
    await ada.account.signOut()
    const ben = await signIn('ben@example.com')
    await chooseOwnKey()
    await device.settle()
    await ben.account.signOut()

    const mend = servers.steering.tell({ path: PROFILES, answer: { status: 500, body: { message: 'Down' } } })
    const main = await openMainWindow()
    await main.reaches('needs-email')
    await main.handleRequestOtp(EMAIL)
    await main.handleVerifyOtp(servers.codeFor(EMAIL))
    await device.settle()
    // No profile could be loaded for this account, so the switch fails with the server's message.
    // The mode that the other account left on the device must not end up in this account's profile
    // once loading works again.
    await expect(chooseCloud()).rejects.toHaveProperty('message', 'Down')
    mend()
    const { handleRetryProfile } = await import('./accountProfile')
    handleRetryProfile()
    await vi.waitFor(() => expect(main.state().profile).toHaveProperty('timezone'), patiently)
    await device.settle()
    expect([mode(), await storedMode()]).toEqual(['cloud', 'cloud-managed'])
  })

  it('does not hold up a switch for longer than a few seconds', async () => {
    await signIn()
    await device.settle()
    servers.steering.tell({ path: PROFILES, method: 'PATCH', stallsAfterBytes: 0 })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    // Not awaited yet, because the write never gets an answer and the switch can only end once the
    // faked clock has been advanced.
    const switching = chooseOwnKey()
    await vi.advanceTimersByTimeAsync(8000)
    await switching
    expect(mode()).toBe('bring-your-key')
    servers.steering.breakStalled()
  })

  it('is not written by a profile load during a switch, which it would undo', async () => {
    await signIn()
    await device.settle()
    await chooseOwnKey()
    // The slow write makes the load overlap with the switch. The load can still read
    // `bring-your-key`, and writing that back would undo the change to cloud.
    servers.steering.tell({ path: PROFILES, method: 'PATCH', delay: 300 })
    const { handleRetryProfile } = await import('./accountProfile')
    const switching = chooseCloud()
    handleRetryProfile()
    await switching
    await device.settle()
    expect([mode(), await storedMode()]).toEqual(['cloud', 'cloud-managed'])
  })

  it('does not undo a switch that follows while it is being written', async () => {
    await signIn()
    await device.settle()
    const mend = servers.steering.tell({ path: PROFILES, method: 'PATCH', answer: { status: 500, body: {} } })
    await chooseOwnKey()
    await device.settle()
    mend()
    // Delays only the first write, the one the profile load makes for the pending choice. The
    // switch made meanwhile has an undelayed write, so the older choice could otherwise land last.
    servers.steering.tell({ path: PROFILES, method: 'PATCH', times: 1, delay: 500 })
    const requests = servers.steering.watch()
    const { handleRetryProfile } = await import('./accountProfile')
    handleRetryProfile()
    // Confirms that the load's write is on its way before the switch starts; without this wait the
    // switch might come first and the test would prove nothing.
    await vi.waitFor(() => expect(requests.join()).toContain('PATCH'), patiently)
    await chooseCloud()
    await device.settle()
    expect([mode(), await storedMode()]).toEqual(['cloud', 'cloud-managed'])
  })
})

it('sends queued usage events after sign-in', async () => {
  // Queued before any window exists. The outbox functions take the storage as an argument, so the
  // instance imported at the top serves here despite the module resets.
  outbox.enqueueLiveUsageEvent(device.page.localStorage, {
    path: outbox.LIVE_USAGE_CANCEL_PATH,
    body: { liveSessionId: 'waiting' },
  })
  servers.steering.tell({ path: '/cloud/usage', answer: { body: {} } })
  await signIn()
  await vi.waitFor(() => expect(outbox.listPendingLiveUsageEvents(device.page.localStorage)).toEqual([]), patiently)
})

describe('a sign-in link', () => {
  /** The tokens of a sign-in link for this account. */
  async function linkOf(email: string, state: string | null = null): Promise<AuthDeepLinkPayload> {
    const url = servers.addresses.backend
    // Requests the session straight from the backend, without the page's own client, as a link
    // opened from an email would bring tokens the window has never seen.
    const post = async (path: string, body: object) => {
      const headers = { apikey: servers.backend.anonKey }
      const response = await fetch(`${url}/auth/v1/${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
      return response.json()
    }
    await post('otp', { email })
    const session = await post('verify', { type: 'email', email, token: servers.codeFor(email) })
    const { access_token: accessToken, refresh_token: refreshToken } = session
    return { accessToken, refreshToken, expiresIn: 3600, tokenType: 'bearer', event: 'magiclink', state }
  }
  // Puts a sign-in request on the device that is `minutesAgo` old, as if the user had started it
  // from this window.
  const save = (state: string, minutesAgo = 0) => {
    device.kept.state = { state, timestamp: Date.now() - minutesAgo * 60_000 }
  }

  // Together with the refusals below this brackets the age limit: a request 14 minutes old still
  // counts, one 16 minutes old does not. A link without a state is accepted on the age alone.
  it.each([
    ['its state', 'one', 0, 'one'],
    ['no state, soon after a request', 'one', 14, null],
    ['Apple’s state', 'apple.one', 0, 'apple.one'],
  ])('with %s signs in', async (_title, saved, minutes, state) => {
    const main = await openMainWindow()
    save(saved, minutes)
    await main.followLink(await linkOf(EMAIL, state))
    expect(main.state()).toMatchObject({ authState: { status: 'authenticated' }, justLoggedInViaDeepLink: true })
    expect(device.kept.state).toBeNull()
  })

  // The last case is refused without a message: the status returns to the email step and the error
  // stays empty.
  it.each([
    ['a different state', 'one', 0, 'two', 'Verification failed: Security token mismatch.'],
    ['an old state', 'one', 16, 'one', 'Verification failed: Security token expired.'],
    ['no state, long after a request', 'one', 16, null, 'Verification failed: Security token missing.'],
    ['a state other than Apple’s', 'apple.one', 0, 'one', ''],
  ])('with %s is refused', async (_title, saved, minutes, state, error) => {
    const main = await openMainWindow()
    save(saved, minutes)
    await main.followLink(await linkOf(EMAIL, state))
    expect(main.state().authState).toEqual({ status: 'needs-email', email: '', error })
  })

  it('does not affect a signed-in user who did not request it', async () => {
    const main = await signIn()
    expect(device.kept.state).toBeNull()
    const before = main.state()
    const ben = await linkOf('ben@example.com')
    // With someone signed in, a link without a state is ignored even when a recent request is
    // saved, although the same link would sign in a signed-out window.
    await main.followLink(ben)
    save('one')
    await main.followLink(ben)
    await main.followLink({ ...ben, state: 'two' })
    await main.followLink({ ...ben, state: 'one', accessToken: 'made-up' })
    // Compares identity, so even replacing the state with an equal object would fail.
    expect(main.state().authState).toBe(before.authState)
    expect((await main.account.getSession()).session?.user.email).toBe(EMAIL)

    // The same saved state still works, which shows that the refused links before it did not use
    // it up.
    await main.followLink({ ...ben, state: 'one' })
    await vi.waitFor(() => expect(main.state().profile?.email).toBe('ben@example.com'), patiently)
    expect(namespace()).toBe(`user-${main.state().cloudAccount}`)
  })
})
