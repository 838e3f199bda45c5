import { useSyncExternalStore } from 'react'
import { getProviderMode, PROVIDER_MODE_CHANGED_EVENT } from '../../services/providers'

/** The service mode, also when another window or the account's profile changes it. */
export const useProviderMode = () => useSyncExternalStore(subscribe, getProviderMode)

function subscribe(onChange: () => void) {
  window.addEventListener(PROVIDER_MODE_CHANGED_EVENT, onChange)
  return () => window.removeEventListener(PROVIDER_MODE_CHANGED_EVENT, onChange)
}
