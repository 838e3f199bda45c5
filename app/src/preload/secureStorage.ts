/** The user's own API keys, cached in memory once a page has loaded them. */
import { ask } from './calls'

export type SecureStorage = ReturnType<typeof createSecureStorage>

export function createSecureStorage() {
  const openAi = createCachedKey('secure-api-key-refreshed')
  const gemini = createCachedKey('secure-gemini-api-key-refreshed')

  async function refresh(): Promise<string> {
    try {
      const keys = await Promise.all([ask('secure-store:get-api-key'), ask('secure-store:get-gemini-api-key')])
      openAi.value = keys[0] || ''
      gemini.value = keys[1] || ''
      openAi.announce()
      gemini.announce()
    } catch {
      // The store is locked, or this window may not read the keys. No event is raised: the keys may still be there.
      openAi.value = ''
      gemini.value = ''
    }
    return openAi.value
  }

  return {
    getCachedApiKey: () => openAi.value,
    getCachedGeminiApiKey: () => gemini.value,
    refreshApiKey: refresh,
    saveApiKey: (key: string) => openAi.store(key, (text) => ask('secure-store:set-api-key', text)),
    clearApiKey: () => openAi.store('', () => ask('secure-store:clear-api-key')),
    saveGeminiApiKey: (key: string) => gemini.store(key, (text) => ask('secure-store:set-gemini-api-key', text)),
    clearGeminiApiKey: () => gemini.store('', () => ask('secure-store:clear-gemini-api-key')),
    onSecureKeyUpdate: openAi.subscribe,
    onSecureGeminiKeyUpdate: gemini.subscribe,
    getGatewayToken: () => ask('secure-store:get-gateway-token'),
    saveGatewayToken: (token: string) => ask('secure-store:set-gateway-token', token),
  }
}

/** A cached key that raises a window event when it changes. */
function createCachedKey(changeEvent: string) {
  const key = {
    value: '',
    announce() {
      window.dispatchEvent(new CustomEvent(changeEvent, { detail: key.value }))
    },
    /** The cache is updated only after the credential store accepts the write. */
    async store(value: unknown, write: (text: string) => Promise<unknown>): Promise<true> {
      const text = typeof value === 'string' ? value.trim() : ''
      await write(text)
      key.value = text
      key.announce()
      return true
    },
    subscribe(callback: (key: string) => void): () => void {
      const listener = (event: Event) => {
        if (typeof callback === 'function') callback((event as CustomEvent<string>).detail || '')
      }
      window.addEventListener(changeEvent, listener)
      return () => window.removeEventListener(changeEvent, listener)
    },
  }
  return key
}
