/*
 * Saves, reads and clears the offline profile copy against a fresh page for each test, then feeds
 * the reader damaged records.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../testing/testPages'
import { clearDeviceProfile, readDeviceProfile, saveDeviceProfile } from './deviceProfile'

let page: TestPage
beforeEach(() => {
  page = openTestPage()
})
afterEach(() => {
  vi.unstubAllGlobals()
})

it('stores only the fields needed to start offline', () => {
  // The id comes from the first argument, not from the profile. A null field is kept because it is
  // present, while `timezone` is not among the kept fields.
  saveDeviceProfile('ada', { id: 'other', service_mode: null, tos_accepted_at: 'x', timezone: 'Europe/Paris' })
  expect(readDeviceProfile()).toMatchObject({
    userId: 'ada',
    profile: { id: 'ada', service_mode: null, tos_accepted_at: 'x' },
  })
  expect(readDeviceProfile()?.profile).not.toHaveProperty('timezone')
  // An empty user id is ignored and leaves ada's record in place.
  saveDeviceProfile('', { id: 'ben' })
  expect(readDeviceProfile()?.userId).toBe('ada')
  clearDeviceProfile()
  expect(readDeviceProfile()).toBeNull()
})

it.each(['{', '[]', '{"userId":"","profile":{}}', '{"userId":"ada"}', '{"userId":"ada","profile":[]}'])(
  'reads %s as no profile',
  (stored) => {
    page.localStorage.setItem('vudedir-device-profile', stored)
    expect(readDeviceProfile()).toBeNull()
  },
)
