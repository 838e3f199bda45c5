/*
 * Checks how an own API key moves between the credential store, the bridge's cache, the marker in
 * the window storage and page memory, and when a missing key blocks a dictation. Each test gets a
 * new page whose bridge is backed by a new KeyStore, and the real settings functions run against
 * it. Writes and successful reloads notify the store's listeners, which is how a stale marker gets
 * removed. Loads started in the background are polled for, because get does not wait for them.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../testing/testPages'
import { patiently } from '../../../testing/testRealTime'
import { getDictationBlockReason } from '../dictationGuard'
import { setProviderMode } from '../providers'
import { saveByokProvider } from './advancedSettings'
import * as keys from './apiSettings'
import { setStorageNamespace } from './storageNamespace'

/** The bridge's cache of one key, backed by a credential store. */
class KeyStore {
  cached = ''
  stored = ''
  isRefused = false
  /**
   * Filled by setupApiKeys through subscribe. An empty key passed to a listener makes it remove
   * the marker.
   */
  private readonly listeners = new Set<(key: string) => void>()

  private set(key: string) {
    this.cached = key
    for (const listener of this.listeners) listener(key)
  }
  /**
   * Refusal throws before anything changes, so the stored key, the cache and the listeners stay
   * untouched. These are arrow functions because the bridge receives them detached from the store.
   */
  write = async (key: string) => {
    if (this.isRefused) throw new Error('Secure storage is unavailable.')
    this.stored = key
    this.set(key)
  }
  /**
   * A refused reload resolves with the old cache and notifies nobody, so a failure cannot look
   * like a deleted key.
   */
  reload = async () => {
    if (!this.isRefused) this.set(this.stored)
    return this.cached
  }
  subscribe = (listener: (key: string) => void) => this.listeners.add(listener)
}

let page: TestPage
let store: KeyStore
const marker = () => page.localStorage.getItem('anon::openai_api_key')

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue()
  store = new KeyStore()
  page = openTestPage({
    vudedirSecureStorage: {
      getCachedApiKey: () => store.cached,
      saveApiKey: store.write,
      clearApiKey: () => store.write(''),
      refreshApiKey: store.reload,
      onSecureKeyUpdate: store.subscribe,
      // No Gemini key ever exists here, which the last test relies on.
      getCachedGeminiApiKey: () => '',
      onSecureGeminiKeyUpdate: () => {},
    },
  })
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

describe('an own key', () => {
  it('goes to the credential store and never to the window storage', async () => {
    await keys.saveApiKey(' sk-1 ')
    expect([store.stored, marker(), keys.getActiveApiKey()]).toEqual(['sk-1', '__secure__', 'sk-1'])
    await keys.saveApiKey('  ')
    expect([store.stored, marker(), keys.hasUserProvidedApiKey()]).toEqual(['', null, false])
  })

  it('leaves no marker when the store refused it', async () => {
    store.isRefused = true
    await expect(keys.saveApiKey('sk-1')).rejects.toThrow('Secure storage is unavailable.')
    expect([marker(), keys.hasUserProvidedApiKey()]).toEqual([null, false])
  })

  it('is loaded when only its marker is present', async () => {
    page.localStorage.setItem('anon::openai_api_key', '__secure__')
    store.stored = 'sk-1'
    // The marker alone makes the key count as provided, while get returns an empty string and
    // starts the reload.
    expect([keys.getApiKey(), keys.hasUserProvidedApiKey()]).toEqual(['', true])
    await vi.waitFor(() => expect(keys.getApiKey()).toBe('sk-1'), patiently)
  })

  it('loses a stale marker, but not when the reload fails', async () => {
    page.localStorage.setItem('anon::openai_api_key', '__secure__')
    store.isRefused = true
    await keys.setupApiKeys()
    expect(marker()).toBe('__secure__')

    store.isRefused = false
    page.localStorage.setItem('user-a::openai_api_key', '__secure__')
    // The account change makes setupApiKeys' handler call get, which finds the marker and reloads.
    // The store holds an empty key, so the listener removes the marker.
    setStorageNamespace('a')
    await vi.waitFor(() => expect(page.localStorage.getItem('user-a::openai_api_key')).toBeNull(), patiently)
  })

  it('stored in plain text by an earlier version is removed without being used', () => {
    page.localStorage.setItem('anon::openai_api_key', 'sk-open')
    expect(keys.getApiKey()).toBe('')
    expect(marker()).toBeNull()
  })

  it('lives in memory outside the application', async () => {
    Object.assign(page, { vudedirSecureStorage: undefined })
    await keys.saveApiKey('sk-1')
    expect([keys.getApiKey(), keys.hasUserProvidedApiKey(), marker()]).toEqual(['sk-1', true, null])
    // The in-memory key belongs to the module and not to the page, so it would outlast this test.
    await keys.clearApiKey()
    expect(keys.hasUserProvidedApiKey()).toBe(false)
  })
})

it('a dictation is refused only when its own key is missing', async () => {
  await keys.saveApiKey('sk-1')
  const reasons = (['cloud', 'local', 'bring-your-key'] as const).map((mode) => {
    setProviderMode(mode)
    return (['openai', 'gemini'] as const).map((provider) => {
      saveByokProvider(provider)
      return getDictationBlockReason()
    })
  })
  // Rows are modes and columns are providers. Only an OpenAI key was saved, so just bring-your-key
  // with Gemini is refused.
  expect(reasons).toEqual([
    [undefined, undefined],
    [undefined, undefined],
    [undefined, 'missing-api-key'],
  ])
})
