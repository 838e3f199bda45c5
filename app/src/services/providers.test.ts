/*
 * Checks how the service mode is worked out from the device's stored choice, the older account
 * key, the main process and the account's profile, and what the mode then permits. Each test
 * starts with a fresh page, so no choice is stored until the test or the code under test writes
 * one.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../testing/testPages'
import { getFeatureAccess } from './account/featureAccess'
import * as providers from './providers'
import { setStorageNamespace, storageSetItem } from './settings/storageNamespace'

const DEVICE_KEY = 'vudedir-device-provider-mode'
const ACCOUNT_KEY = 'divediruz_provider_mode'
/**
 * The page holds this same object, so a test can change the flag after the page is open.
 */
const localMode = { startupActive: false }
let page: TestPage
/**
 * Reads the storage directly, because `getProviderMode` can itself store a mode and does not tell
 * a default from a choice.
 */
const chosen = () => page.localStorage.getItem(DEVICE_KEY)

beforeEach(() => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  localMode.startupActive = false
  page = openTestPage({ desktopAPI: { localMode } })
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

describe('the service mode', () => {
  it('defaults to Cloud on a new installation, without storing a choice', () => {
    expect(providers.getProviderMode()).toBe('cloud')
    expect(chosen()).toBeNull()
    // The two fields are spelled differently but both mean the user's own key, so they do not
    // contradict each other.
    expect(providers.reconcileProviderModeWithProfile({ service_mode: 'byok', provider_choice: 'cloud-byok' })).toBe(
      'bring-your-key',
    )
    expect(providers.reconcileProviderModeWithProfile({ service_mode: ' Cloud-Managed ' })).toBe('cloud')
    expect(chosen()).toBe('cloud')
  })

  // A value that is not recognised becomes Cloud, and is still stored because the account had one.
  it.each([
    ['local-offline', 'local'],
    ['openai', 'cloud'],
    ['anything', 'cloud'],
  ])('is migrated from an account that stored %s', (earlier, mode) => {
    storageSetItem(ACCOUNT_KEY, earlier)
    expect(providers.getProviderMode()).toBe(mode)
    expect(chosen()).toBe(mode)
  })

  it('is restored to Local from the main process, until the user chooses another', () => {
    localMode.startupActive = true
    storageSetItem(ACCOUNT_KEY, 'cloud')
    // The main process's flag outranks the account's key, and a profile cannot end Local mode.
    expect(providers.reconcileProviderModeWithProfile({ service_mode: 'cloud' })).toBe('local')
    providers.setProviderMode('bring-your-key')
    expect(providers.getProviderMode()).toBe('bring-your-key')
    // The flag is still set, but the device's stored choice is read first. Restoring Local raised
    // no event, so the user's choice is the only one.
    expect(page.raised).toEqual([['provider-mode-changed', 'bring-your-key']])
  })

  it('stays Local across account switches and profile loads', () => {
    providers.setProviderMode('local')
    setStorageNamespace('other')
    storageSetItem(ACCOUNT_KEY, 'cloud')
    expect(providers.reconcileProviderModeWithProfile({ service_mode: 'cloud-managed' })).toBe('local')
  })

  // Only a single, known, non-Local mode can change the current one. An unknown spelling next to a
  // known one counts as a contradiction; `constructor` also shows that the lookup finds no
  // inherited object members.
  it.each([
    ['no profile', null],
    ['a Local profile', { service_mode: 'local-offline', provider_choice: 'local' }],
    ['a contradictory profile', { service_mode: 'cloud', provider_choice: 'byok' }],
    ['a profile with one unknown spelling', { service_mode: 'cloud', provider_choice: 'constructor' }],
  ])('is not changed by %s', (_, profile) => {
    providers.setProviderMode('bring-your-key')
    expect(providers.reconcileProviderModeWithProfile(profile)).toBe('bring-your-key')
  })

  it('blocks managed cloud operations outside Cloud mode', () => {
    expect(() => providers.assertCloudProviderMode()).not.toThrow()
    providers.setProviderMode('local')
    expect(() => providers.assertCloudProviderMode('Live transcription')).toThrow(
      expect.objectContaining({
        message: 'Live transcription is available only in Vudedir Cloud mode.',
        status: 403,
        code: 'cloud-managed-mode-required',
        providerMode: 'local',
      }),
    )
  })
})

// The same feature name can be open in Cloud and hidden in Local, as `unknown` shows.
it.each([
  ['cloud', 'unknown', 'available'],
  ['local', 'dictation', 'available'],
  ['local', 'ask', 'upsell'],
  ['local', 'cloud-usage-stats', 'hidden'],
  ['local', 'unknown', 'hidden'],
] as const)('in %s mode %s is %s', (providerMode, feature, access) => {
  expect(getFeatureAccess(feature, { providerMode })).toBe(access)
})
