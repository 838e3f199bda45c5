/*
 * Checks what the analytics calls send to the backend and when they send nothing. Each test loads
 * the modules anew on a fresh device, and a wrapper around `fetch` parses the body of each logging
 * request into `sent` before passing the request on. Tests sign in with an emailed code first
 * where they expect something to be sent, since the calls are skipped without a session.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { openTestDevice, startTestBackend, type TestBackend } from '../../testing/testBackend'

const EMAIL = 'ada@example.com'
let servers: TestBackend
let device: ReturnType<typeof openTestDevice>
let analytics: typeof import('./analytics')
/** What the backend was asked to record. */
let sent: Record<string, unknown>[]

beforeAll(async () => {
  servers = await startTestBackend()
})
afterAll(() => servers.stop())
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  device = openTestDevice(servers, { getPlatform: async () => 'darwin', getAppVersion: async () => '1.2.3' })
  sent = []
  // Taken after the device was opened and before the stub replaces it, so that the stub can
  // forward requests without calling itself.
  const { fetch } = globalThis
  vi.stubGlobal('fetch', (input: string, init?: RequestInit) => {
    if (String(input).includes('/rpc/log_')) sent.push(JSON.parse(String(init?.body)))
    return fetch(input, init)
  })
  vi.resetModules()
  const { ownSavedSession } = await import('./account/savedSession')
  ownSavedSession()
  analytics = await import('./analytics')
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

async function signIn() {
  const account = await import('./account/supabase')
  await account.sendEmailOtp(EMAIL)
  await account.verifyEmailOtp({ email: EMAIL, token: servers.codeFor(EMAIL) })
}

it('records an event with the application and account details', async () => {
  await signIn()
  // " DE " and "de" become one language after trimming and lowercasing, which leaves "de" and
  // "fr". The new account's profile has no service mode, so `cloud-managed` comes from the
  // provider mode.
  device.page.localStorage.setItem('whisper_language_hints_v1', '[" DE ", "de", "fr"]')
  expect(await analytics.logAnalyticsEvent('app_opened', { source: 'desktop', request_id: 'r1' })).toEqual({
    id: expect.anything(),
    error: null,
  })
  expect(sent).toEqual([
    expect.objectContaining({
      p_event_name: 'app_opened',
      p_request_id: 'r1',
      p_session_id: expect.stringMatching(/^session-/),
      p_platform: 'electron',
      p_os: 'darwin',
      p_app_version: '1.2.3',
      p_service_mode: 'cloud-managed',
      p_region_preference: 'eu',
      p_properties: { source: 'desktop', request_id: 'r1', expected_languages: ['de', 'fr'] },
    }),
  ])
})

it('records own-key usage, replacing non-finite numbers', async () => {
  await signIn()
  // The duration falls back to 0, while a latency that is not finite becomes null.
  const answer = await analytics.logByokUsage({ provider: 'openai', durationSeconds: Number.NaN, latencyMs: Infinity })
  expect(answer).toMatchObject({ error: null })
  expect(sent).toMatchObject([{ p_provider: 'openai', p_model: 'unknown', p_duration_seconds: 0, p_latency_ms: null }])
})

it('sends nothing in Local mode, without a name or without a session', async () => {
  // The name is checked before the session, so the reason is the missing name even though nobody
  // is signed in.
  expect(await analytics.logAnalyticsEvent('')).toMatchObject({ reason: 'missing-event-name' })
  expect(await analytics.logAnalyticsEvent('app_opened')).toMatchObject({ reason: 'not-authenticated' })
  expect(await analytics.logByokUsage()).toMatchObject({ reason: 'not-authenticated' })
  await signIn()
  // Local mode takes precedence even over a valid session.
  device.page.localStorage.setItem('vudedir-device-provider-mode', 'local')
  expect(await analytics.logAnalyticsEvent('app_opened')).toMatchObject({ reason: 'local-mode' })
  expect(sent).toEqual([])
})

// Lists are cut before undefined items are dropped: of 26 entries 20 remain, and 19 without the
// undefined one. A key made only of spaces is trimmed to nothing and dropped.
it.each([
  ['content under any spelling', { ' Prompt ': 1, EMAIL: 1, deep: { Text: 1, length: 2 } }, { deep: { length: 2 } }],
  ['long texts', { a: 'x'.repeat(600) }, { a: 'x'.repeat(512) }],
  ['long lists', { a: [undefined, ...Array(25).fill(1)] }, { a: Array(19).fill(1) }],
  ['values that are not data', { a: Number.NaN, b: () => 1, c: undefined, d: null, ' ': 1 }, { a: null, d: null }],
])('sanitises %s', async (_title, properties, expected) => {
  await signIn()
  await analytics.logAnalyticsEvent('x', properties)
  expect(sent[0]?.p_properties).toEqual({ ...expected, expected_languages: [] })
})

it('replaces oversized properties with their size', async () => {
  await signIn()
  // Twenty texts of 500 characters pass the limits on list and text length, but with the empty
  // language list they serialise to 10,094 characters, more than the 8192 allowed.
  const list = Array(20).fill('x'.repeat(500))
  await analytics.logAnalyticsEvent('x', { list })
  const original_size_bytes = JSON.stringify({ list, expected_languages: [] }).length
  expect(sent[0]?.p_properties).toEqual({ truncated: true, original_size_bytes })
})
