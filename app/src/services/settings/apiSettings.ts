/**
 * The user's own API keys. They lie in the system's credential store, and a window holds them in its bridge's memory only. The
 * window storage keeps a marker that a key was saved. Outside the application a key lives as long as its page.
 */

import { on } from '../windowEvents'
import { storageGetItem, storageRemoveItem, storageSetItem } from './storageNamespace'

const MARKER = '__secure__'

type SecureStorage = typeof window.vudedirSecureStorage

interface KeyCalls {
  cached: (bridge: SecureStorage) => string
  save: (bridge: SecureStorage, key: string) => Promise<unknown>
  clear: (bridge: SecureStorage) => Promise<unknown>
  subscribe: (bridge: SecureStorage, callback: (key: string) => void) => void
}

const bridge = (): SecureStorage | undefined => window.vudedirSecureStorage

function createOwnKey(markerKey: string, calls: KeyCalls) {
  let inMemory = ''
  const isMarked = () => storageGetItem(markerKey) === MARKER

  const ownKey = {
    /** Empty, too, while a saved key has not been loaded: the load is then begun. */
    get(): string {
      const store = bridge()
      const cached = store && calls.cached(store)
      if (cached) return cached
      if (store && isMarked()) {
        store.refreshApiKey().catch(() => {})
        return ''
      }
      // Earlier versions kept the key itself here.
      if (storageGetItem(markerKey) !== null) storageRemoveItem(markerKey)
      return inMemory
    },

    async save(given: string): Promise<void> {
      const key = given.trim()
      if (!key) return ownKey.clear()
      const store = bridge()
      if (store) {
        await calls.save(store, key)
        // Only now: a dictation that counts on the key could otherwise start without one.
        storageSetItem(markerKey, MARKER)
      } else {
        inMemory = key
        storageRemoveItem(markerKey)
      }
    },

    async clear(): Promise<void> {
      const store = bridge()
      if (store) await calls.clear(store)
      inMemory = ''
      storageRemoveItem(markerKey)
    },

    isProvided(): boolean {
      const store = bridge()
      return store ? calls.cached(store) !== '' || isMarked() : inMemory !== ''
    },

    /** A key that the credential store no longer holds takes its marker along. */
    followStore(): void {
      const store = bridge()
      if (store) calls.subscribe(store, (key) => key || storageRemoveItem(markerKey))
    },
  }
  return ownKey
}

const openAi = createOwnKey('openai_api_key', {
  cached: (store) => store.getCachedApiKey(),
  save: (store, key) => store.saveApiKey(key),
  clear: (store) => store.clearApiKey(),
  subscribe: (store, callback) => store.onSecureKeyUpdate(callback),
})

const gemini = createOwnKey('gemini_api_key', {
  cached: (store) => store.getCachedGeminiApiKey(),
  save: (store, key) => store.saveGeminiApiKey(key),
  clear: (store) => store.clearGeminiApiKey(),
  subscribe: (store, callback) => store.onSecureGeminiKeyUpdate(callback),
})

/** Loads the keys for the window that transcribes. An account whose marker is out of date learns so before its next dictation. */
export async function setupApiKeys(): Promise<void> {
  const keys = [openAi, gemini]
  const check = () => keys.forEach((key) => void key.get())
  for (const key of keys) key.followStore()
  on('storage-namespace-changed', check)
  await bridge()?.refreshApiKey()
  check()
}

export const { get: getApiKey, save: saveApiKey, clear: clearApiKey, isProvided: hasUserProvidedApiKey } = openAi
export const {
  get: getGeminiApiKey,
  save: saveGeminiApiKey,
  clear: clearGeminiApiKey,
  isProvided: hasUserProvidedGeminiApiKey,
} = gemini

export const getActiveApiKey = getApiKey
/** The application brings no key of its own. */
export const getDefaultApiKey = () => ''
export const isDefaultApiKeyConfigured = () => false
