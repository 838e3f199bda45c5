/*
 * Runs the sign-in and sign-out functions against a fake page whose bridge objects are mocks, and
 * checks what reaches the system browser, the state store and the device profile. The environment
 * and the page are set up first and the module is imported last, afresh for each test, because the
 * return address is worked out while modules load. The saved state lives in a variable that the
 * two state mocks share.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { openTestPage, type TestPage } from '../../../testing/testPages'

const openExternal = vi.fn()
const writeDurableValues = vi.fn(() => true)
const vudedirAuth = { saveAuthState: vi.fn(), getAuthState: vi.fn(), clearSecureSession: vi.fn() }
let page: TestPage
let auth: typeof import('./supabaseAuth')

beforeEach(async () => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket
  vi.stubEnv('VITE_WEBSITE_URL', 'https://product.test')
  vi.stubEnv('VUDEDIR_SUPABASE_URL', 'https://backend.test')
  vi.stubEnv('VUDEDIR_SUPABASE_ANON_KEY', 'key')
  let state: string | undefined
  vudedirAuth.saveAuthState.mockReset().mockImplementation(async (value) => {
    state = value
  })
  // Answers with nothing until a state is saved. Apple's sign-in reads the state back and compares
  // it, so these two mocks have to agree.
  vudedirAuth.getAuthState.mockReset().mockImplementation(async () => state && { state, timestamp: Date.now() })
  openExternal.mockReset().mockResolvedValue({ success: true })
  page = openTestPage({ vudedirAuth, desktopAPI: { shell: { openExternal }, writeDurableValues } })
  vi.resetModules()
  auth = await import('./supabaseAuth')
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

describe('signing in with the browser', () => {
  it('opens the provider’s page, with the saved state in Apple’s return address only', async () => {
    await auth.signInWithGoogle()
    await auth.signInWithApple()
    const opened = openExternal.mock.calls.map(([address]) => new URL(address).searchParams)
    expect(opened.map((query) => query.get('provider'))).toEqual(['google', 'apple'])
    const [google, apple] = vudedirAuth.saveAuthState.mock.calls.map(([state]) => state)
    expect(google).toMatch(/^[A-Za-z0-9]{32}$/)
    expect(apple).toMatch(/^apple\.[A-Za-z0-9]{32}$/)
    expect(opened.map((query) => query.get('redirect_to'))).toEqual([
      'https://product.test/login-successful',
      `https://product.test/login-successful?vudedir_state=${apple}`,
    ])
  })

  // The two failures differ. `saveNewState` swallows Google's rejected save, while Apple's save
  // succeeds here but reads back as null, which throws before a page opens, so the count stays at
  // one.
  it('continues with Google when the state cannot be saved, but not with Apple', async () => {
    vudedirAuth.saveAuthState.mockRejectedValueOnce(new Error('no store'))
    await auth.signInWithGoogle()
    expect(openExternal).toHaveBeenCalledOnce()
    vudedirAuth.getAuthState.mockResolvedValueOnce(null)
    await expect(auth.signInWithApple()).rejects.toThrow('Unable to store the Apple sign-in request securely.')
    expect(openExternal).toHaveBeenCalledOnce()
  })

  // Without a text from the host, `openProviderPage` falls back to its own message.
  it.each([
    [{ success: false }, 'Unable to open sign-in.'],
    [{ success: false, error: 'Host refused' }, 'Host refused'],
  ])('reports why the page did not open: %o', async (answer, message) => {
    openExternal.mockResolvedValue(answer)
    await expect(auth.signInWithGoogle()).rejects.toThrow(message)
  })
})

it('removes the device profile only on an explicit sign-out', async () => {
  const { readDeviceProfile, saveDeviceProfile } = await import('./deviceProfile')
  saveDeviceProfile('ada', { id: 'ada' })
  // The session ends, but the profile stays and no event is raised. The next call relies on
  // `explicit` being true by default.
  await auth.signOut({ explicit: false })
  expect(readDeviceProfile()).not.toBeNull()
  expect(page.raised).toEqual([])
  await auth.signOut()
  expect(readDeviceProfile()).toBeNull()
  expect(page.raised).toEqual([['vudedir-explicit-sign-out']])
})

it('reports a sign-out that a power cut could undo', async () => {
  writeDurableValues.mockReturnValue(false)
  expect((await auth.signOut()).error).not.toBeNull()
  // Writes are accepted again, so the failure of the earlier sign-out must not stick to this one.
  writeDurableValues.mockReturnValue(true)
  expect(await auth.signOut()).toEqual({ error: null })
})
