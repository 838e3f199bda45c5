import type { AuthDeepLinkPayload } from '../shared/signIn'
import { message, request, subscription } from './calls'

export type AuthBridge = ReturnType<typeof createAuthBridge>

export const createAuthBridge = () => ({
  onDeepLink: createDeepLinkSubscription(),
  updateState: message('auth-state-update'),
  saveSecureSession: request('secure-store:set-session'),
  getSecureSession: request('secure-store:get-session'),
  clearSecureSession: request('secure-store:clear-session'),
  saveAuthState: request('secure-store:set-auth-state'),
  getAuthState: request('secure-store:get-auth-state'),
  clearAuthState: request('secure-store:clear-auth-state'),
})

type DeepLinkCallback = (payload: AuthDeepLinkPayload) => void

/** A sign-in link may arrive before the page subscribes. It is held, or the user would have to request a new one. */
function createDeepLinkSubscription() {
  const callbacks = new Set<DeepLinkCallback>()
  let waiting: AuthDeepLinkPayload[] = []

  function deliver(): void {
    if (callbacks.size === 0) return
    const payloads = waiting
    waiting = []
    for (const payload of payloads) for (const callback of callbacks) callback(payload)
  }

  subscription('deep-link-auth')((payload) => {
    waiting.push(payload)
    deliver()
  })

  return (callback: DeepLinkCallback): (() => void) => {
    if (typeof callback !== 'function') return () => {}
    const receive: DeepLinkCallback = (payload) => callback(payload)
    callbacks.add(receive)
    // Deferred, because React may subscribe, unsubscribe and subscribe again within one tick.
    setTimeout(deliver)
    return () => callbacks.delete(receive)
  }
}
