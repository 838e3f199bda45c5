import { useSyncExternalStore } from 'react'
import type { ByokProvider } from '../../services/settings'

/** The provider's key in the credential store; empty when there is none. */
export function useStoredApiKey(provider: ByokProvider): string {
  const store = window.vudedirSecureStorage
  return useSyncExternalStore(subscribe, () =>
    provider === 'gemini' ? store.getCachedGeminiApiKey() : store.getCachedApiKey(),
  )
}

function subscribe(onChange: () => void) {
  const store = window.vudedirSecureStorage
  const subscriptions = [store.onSecureKeyUpdate(onChange), store.onSecureGeminiKeyUpdate(onChange)]
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe()
  }
}
