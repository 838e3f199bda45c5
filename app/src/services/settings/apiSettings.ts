/**
 * The user's own API keys. They are stored in the system's credential store and cached in the bridge's memory. The
 * window storage holds only a marker that a key was saved. Without a bridge, a key is kept in memory for the life of
 * the page.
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
    /** Also returns an empty string for a saved key that is not loaded yet, and starts loading it. */
    get(): string {
      const store = bridge()
      const cached = store && calls.cached(store)
      if (cached) return cached
      if (store && isMarked()) {
        store.refreshApiKey().catch(() => {})
        return ''
      }
      // Earlier versions stored the key itself here.
      if (storageGetItem(markerKey) !== null) storageRemoveItem(markerKey)
      return inMemory
    },

    async save(given: string): Promise<void> {
      const key = given.trim()
      if (!key) return ownKey.clear()
      const store = bridge()
      if (store) {
        await calls.save(store, key)
        // Set the marker only after the save, or a dictation could start without a key.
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

    /** Removes the marker when the credential store no longer holds the key. */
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

/** Loads the keys in the window that transcribes, and removes an account's stale markers before its next dictation. */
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
/** The application has no built-in key. */
export const getDefaultApiKey = () => ''
export const isDefaultApiKeyConfigured = () => false
