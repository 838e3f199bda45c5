/*
 * Follows the browser's `online` and `offline` events, rereading `navigator.onLine` so that
 * components re-render when it changes.
 */
import { useSyncExternalStore } from 'react'

export const useIsOnline = () => useSyncExternalStore(followConnection, () => navigator.onLine)

function followConnection(onChange: () => void) {
  window.addEventListener('online', onChange)
  window.addEventListener('offline', onChange)
  return () => {
    window.removeEventListener('online', onChange)
    window.removeEventListener('offline', onChange)
  }
}
