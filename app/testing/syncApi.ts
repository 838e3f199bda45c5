/*
 * Signs a test account in and returns a Supabase client together with the sync API built on it,
 * and supplies in-memory versions of the two stores that hold a device's data key and its sync
 * state.
 */
import { createClient } from '@supabase/supabase-js'
import { WebSocket } from 'ws'
import type { Servers } from '../../servers/start'
import { createApi } from '../src/services/sync/syncApi'
import type { SyncKeyStore } from '../src/services/sync/syncSetup'
import type { SyncStateStore } from '../src/services/sync/syncState'
import { createSession, type TestAccount } from './accounts'

/** Access to the sync tables as a signed-in device, without a page. */
export async function connectSyncApi(servers: Servers, account: TestAccount) {
  // On Node 20 the client cannot be created without one.
  globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket
  // Fetched once: the client and the API both get this same token on every call, however long they
  // live.
  const { access_token } = await createSession(servers, account)
  const getAccessToken = async () => access_token
  const client = createClient(servers.addresses.backend, servers.backend.anonKey, { accessToken: getAccessToken })
  return { client, api: createApi({ client, userId: account.id, getAccessToken }) }
}

export function createMemoryKeyStore(): SyncKeyStore {
  let key: string | null = null
  return {
    get: async () => key,
    async set(dataKey) {
      key = dataKey
      return { success: true }
    },
    async clear() {
      key = null
    },
  }
}

export function createMemoryStateStore(): SyncStateStore {
  // Kept as JSON text, so each load gives a fresh copy that later changes to the saved object
  // cannot reach. Before the first save, load returns null.
  let text = 'null'
  return {
    load: () => JSON.parse(text),
    save(state) {
      text = JSON.stringify(state)
    },
  }
}
