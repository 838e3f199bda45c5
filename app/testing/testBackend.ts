/** For module tests: the local backend, and a device with a credential store that outlives its pages. */
import { vi } from 'vitest'
import { WebSocket } from 'ws'
import { type ServersOptions, startServers } from '../../servers/start'
import type { AuthStateNonce, StoredAuthSession } from '../src/shared/signIn'
import { openTestPage } from './testPages'

export type TestBackend = Awaited<ReturnType<typeof startTestBackend>>

export async function startTestBackend(options?: ServersOptions) {
  const servers = await startServers(options)
  // On Node 20 the client cannot be created without one.
  globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket
  return {
    ...servers,
    /** The sign-in code that would have been e-mailed. */
    codeFor: (email: string) => servers.backend.codeFor(email) ?? '',
    /** Simulates a missing network or an unreachable backend. Returns a function that ends the simulation. */
    disconnect: () => servers.steering.tell({ path: '/backend', refuse: true }),
  }
}

/** A new device with an empty window storage, whose pages use this backend. */
export function openTestDevice({ addresses, backend }: TestBackend, desktopAPI: Record<string, unknown> = {}) {
  vi.stubEnv('VUDEDIR_SUPABASE_URL', addresses.backend)
  vi.stubEnv('VUDEDIR_SUPABASE_ANON_KEY', backend.anonKey)
  vi.stubGlobal('navigator', { onLine: true, language: 'en-GB' })
  const kept: { session: StoredAuthSession | null; state: AuthStateNonce | null } = { session: null, state: null }
  const vudedirAuth = {
    getSecureSession: vi.fn(async () => kept.session),
    saveSecureSession: vi.fn(async (session: StoredAuthSession) => {
      kept.session = session
    }),
    clearSecureSession: vi.fn(async () => {
      kept.session = null
      return true
    }),
    getAuthState: vi.fn(async () => kept.state),
    saveAuthState: vi.fn(async (state: string) => {
      kept.state = { state, timestamp: Date.now() }
    }),
    clearAuthState: vi.fn(async () => {
      kept.state = null
    }),
    updateState: vi.fn(),
    onDeepLink: vi.fn(),
  }
  return { page: openTestPage({ vudedirAuth, desktopAPI }), kept, vudedirAuth, settle: watchRequests() }
}

/** Returns a function that waits until the pages have no more requests pending. */
function watchRequests() {
  const { fetch } = globalThis
  let pending = 0
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => {
    pending++
    return fetch(...request).finally(() => pending--)
  })
  return async () => {
    for (let quiet = 0; quiet < 3; quiet = pending ? 0 : quiet + 1)
      await new Promise((resolve) => setTimeout(resolve, 5))
  }
}
