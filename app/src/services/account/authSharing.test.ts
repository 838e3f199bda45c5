/*
 * Runs the sharing of sign-in state between windows, within one process. The module keeps its
 * state in module variables, so every `open` loads a fresh copy that acts as a separate window,
 * and only one opened with `isMain` may publish. A window learns the state from messages, or on
 * its first call from the stored record and the saved session, and both routes are covered.
 */
import type { Session } from '@supabase/supabase-js'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage, TestPage } from '../../../testing/testPages'
import { patiently } from '../../../testing/testRealTime'

const profile = { id: 'ada', service_mode: 'cloud-managed' }
const session = { access_token: 'secret-1', refresh_token: 'secret-2', user: { id: 'ada' } } as Session
const saved = { access_token: 'a', refresh_token: 'r' }
const STORED = 'vudedir_auth_shared_state'

const vudedirAuth = { getSecureSession: vi.fn(), clearSecureSession: vi.fn() }
let page: TestPage

/** Loads the module for one window. The main window owns the saved session. */
async function open({ isMain = false } = {}) {
  // After the reset, both imports below share one new `savedSession`, so the ownership set there
  // is what `authSharing` sees. Importing it before the reset would mark a different copy.
  vi.resetModules()
  const { ownSavedSession } = await import('./savedSession')
  if (isMain) ownSavedSession()
  return import('./authSharing')
}

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue()
  vudedirAuth.getSecureSession.mockResolvedValue(null)
  vudedirAuth.clearSecureSession.mockReset().mockResolvedValue(true)
  page = openTestPage({ vudedirAuth })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('shares sign-in and sign-out with another window, without tokens', async () => {
  const main = await open({ isMain: true })
  const otherPage = new TestPage({ vudedirAuth })
  const other = await open()
  const read = () => otherPage.run(other.getSharedAuthState)
  // This first read also starts the listening; without it the other window would miss the updates
  // that follow.
  expect(read()).toBeNull()

  main.updateSharedAuthState(session, profile)
  expect(read()).toMatchObject({ session: { user: { id: 'ada' } }, profile })
  expect(page.localStorage.getItem(STORED)).not.toContain('secret')
  // Without a profile argument the shared one stays, as its id still matches the user; the change
  // to ben below drops it.
  main.updateSharedAuthState(session)
  expect(read()?.profile).toEqual(profile)
  main.updateSharedAuthState({ ...session, user: { ...session.user, id: 'ben' } })
  expect(read()?.profile).toBeNull()

  main.clearSharedAuthState({ preserveSession: true })
  expect(read()).not.toBeNull()
  expect(vudedirAuth.clearSecureSession).not.toHaveBeenCalled()
  main.clearSharedAuthState()
  // The clear is published only after the credential store has answered, so it arrives later.
  await vi.waitFor(() => expect(read()).toBeNull(), patiently)
  expect(vudedirAuth.clearSecureSession).toHaveBeenCalledOnce()
})

it('trusts a profile for five minutes', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const main = await open({ isMain: true })
  main.updateSharedAuthState(session, profile)
  // Exactly 300,000 ms still counts as fresh, because the check is for more than that. One
  // millisecond later the profile and the stored record go, but the session stays.
  vi.advanceTimersByTime(300_000)
  expect(main.getSharedAuthState()?.profile).toEqual(profile)
  vi.advanceTimersByTime(1)
  expect(main.getSharedAuthState()).toMatchObject({ session, profile: null })
  expect(page.localStorage.getItem(STORED)).toBeNull()
})

/**
 * The ages used below, 2 and 6 minutes, lie on either side of the five-minute limit.
 */
const minutesAgo = (minutes: number, type = 'update') =>
  JSON.stringify({ type, session: {}, profile, timestamp: Date.now() - minutes * 60_000, sourceId: 'another' })

it.each([
  ['a fresh record', minutesAgo(2), saved, { session: saved, profile }],
  ['an old record', minutesAgo(6), saved, { session: saved, profile: null }],
  ['a sign-out', minutesAgo(2, 'clear'), saved, null],
  ['a record whose session is gone', minutesAgo(2), null, null],
  ['a damaged record', '{', saved, null],
  ['no record', null, saved, { session: saved, profile: null }],
])('starts a new window from %s', async (_title, stored, session, state) => {
  if (stored) page.localStorage.setItem(STORED, stored)
  vudedirAuth.getSecureSession.mockResolvedValue(session)
  const { getSharedAuthState } = await open()
  // Only starts the asynchronous start-up; the timeout lets it finish before the state is read
  // again.
  getSharedAuthState()
  await new Promise((resolve) => setTimeout(resolve))
  const found = getSharedAuthState()
  if (state) expect(found).toMatchObject(state)
  else expect(found).toBeNull()
})
