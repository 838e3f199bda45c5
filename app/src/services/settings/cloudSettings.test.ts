/*
 * Checks which deployment address an account's requests get: by the profile's region, by the
 * stored copy when the profile fails, or by a development override. Each case opens its own test
 * cloud, while the build flag is shared and must be reset after every case.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openTestCloud } from '../../../testing/testCloud'
import { managedCloudAddresses } from '../../shared/serviceAddresses'
import { saveDeviceProfile } from '../account/deviceProfile'
import * as supabaseUser from '../account/supabaseUser'
import type * as config from '../config'
import { getActiveCloudRunUrl, getPreferredRegion, setPreferredRegion } from './cloudSettings'

/**
 * Vitest moves vi.mock above the imports, so the flag must be hoisted too.
 */
const build = vi.hoisted(() => ({ isForDevelopment: false }))
vi.mock('../config', async (original) => ({
  ...(await original<typeof config>()),
  // A getter, so that a case can switch the build after the modules have loaded.
  get IS_DEVELOPMENT_RUNTIME() {
    return build.isForDevelopment
  },
}))

afterEach(() => {
  build.isForDevelopment = false
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

// The match is exact, so 'EU' in capitals goes to the global deployment.
it.each([
  ['eu', 'https://eu.test'],
  ['european', 'https://eu.test'],
  ['global', 'https://us.test'],
  ['EU', 'https://us.test'],
])('sends an account in the region %s to %s', async (region, address) => {
  openTestCloud({ region })
  setPreferredRegion('other')
  expect(await getActiveCloudRunUrl()).toBe(address)
})

it('uses the stored copy while the profile cannot be read', async () => {
  const { page } = openTestCloud()
  vi.mocked(supabaseUser.getProfile).mockRejectedValue(new Error('Not authenticated'))
  // This copy belongs to another account, so its 'eu' must not be used and the result is 'global'.
  saveDeviceProfile('another-account', { id: 'another-account', region_preference: 'eu' })
  expect([await getPreferredRegion(), await getActiveCloudRunUrl()]).toEqual(['global', 'https://us.test'])
  setPreferredRegion('eu')
  expect(await getActiveCloudRunUrl()).toBe('https://eu.test')
  expect(page.raised).toEqual([
    ['vudedir:preferred-region-changed', 'eu'],
    ['preferred-region-changed', 'eu'],
  ])
})

// An accepted override is an https host below the hosting domain, without port or path. It is
// trimmed and lowercased.
it.each([
  ['https://trial-1.cloud.test', true],
  [' https://A.b.Cloud.test ', true],
  ['https://trial.cloud.test:444', false],
  ['https://trial.cloud.test/path', false],
  ['https://trial.other.test', false],
  ['https://cloud.test', false],
])('accepts the override %s only in development builds: %s', async (chosen, isTaken) => {
  const { page } = openTestCloud()
  managedCloudAddresses.hostingDomain = 'cloud.test'
  page.localStorage.setItem('vudedir_dev_eu_cloud_run_url', chosen)
  expect(await getActiveCloudRunUrl()).toBe('https://us.test')
  build.isForDevelopment = true
  expect(await getActiveCloudRunUrl()).toBe(isTaken ? chosen.trim().toLowerCase() : 'https://us.test')
})
