import { useSyncExternalStore } from 'react'
import type { ByokProvider } from '../../services/settings'
import { getByokProvider } from '../../services/settings/advancedSettings'
import { useSetting } from './useSetting'

/** The provider's key in the credential store, by default that of the chosen one; empty when there is none. */
export function useStoredApiKey(provider?: ByokProvider): string {
  const store = window.vudedirSecureStorage
  const chosen = useSetting(getByokProvider)
  return useSyncExternalStore(subscribe, () =>
    (provider ?? chosen) === 'gemini' ? store.getCachedGeminiApiKey() : store.getCachedApiKey(),
  )
}

function subscribe(onChange: () => void) {
  const store = window.vudedirSecureStorage
  const subscriptions = [store.onSecureKeyUpdate(onChange), store.onSecureGeminiKeyUpdate(onChange)]
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe()
  }
}
