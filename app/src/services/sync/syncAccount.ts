/** Binds the engine's stores to one account. They refuse to work once another account is in use. */
import { getSupabaseClient } from '../account/supabaseClient'
import { getSession } from '../account/supabaseUser'
import {
  getStorageNamespace,
  inNamespace,
  namespaceOf,
  storageGetOwnJSON,
  storageSetJSON,
} from '../settings/storageNamespace'
import { createApi } from './syncApi'
import { SyncError } from './syncError'
import type { SyncDevice, SyncKeyStore } from './syncSetup'
import type { SyncStateStore } from './syncState'

const STATE_KEY = 'e2ee_sync_state'

export function assertNamespace(started: string): void {
  const current = getStorageNamespace()
  if (current === started) return
  console.warn('[Sync] Account switched during sync; stopping', { started, current })
  throw new SyncError('ACCOUNT_MISMATCH')
}

async function sessionOf(namespace: string) {
  const { session, error } = await getSession()
  // An expired token that cannot be refreshed without a network is no sign-out.
  if (error?.name === 'AuthRetryableFetchError') throw new SyncError('SERVER_ERROR', error.message)
  if (!session?.user?.id) throw new SyncError('NOT_SIGNED_IN')
  assertNamespace(namespace)
  if (namespace !== namespaceOf(session.user.id)) {
    console.warn('[Sync] Signed-in account and loaded account data differ', {
      namespace,
      sessionUserId: session.user.id,
    })
    throw new SyncError('ACCOUNT_MISMATCH')
  }
  return session
}

export function createStateStore(namespace: string): SyncStateStore {
  return {
    load() {
      assertNamespace(namespace)
      return storageGetOwnJSON(STATE_KEY)
    },
    save(state) {
      assertNamespace(namespace)
      storageSetJSON(STATE_KEY, state ?? undefined)
    },
  }
}

/** The one exception: a deletion is noted for its account even if that has signed out while the note waited for its turn. */
export const createDeletionStore = (namespace: string): SyncStateStore => ({
  load: () => storageGetOwnJSON(STATE_KEY, null, namespace),
  save: (state) => window.localStorage.setItem(inNamespace(namespace, STATE_KEY), JSON.stringify(state)),
})

export function createKeyStore(namespace: string): SyncKeyStore {
  const { syncKey } = window.desktopAPI
  return {
    get: () => syncKey.get(namespace),
    set: (dataKey) => syncKey.set(namespace, dataKey),
    clear: () => syncKey.clear(namespace),
  }
}

/** Fails unless the namespace is the signed-in user's. */
export async function openAccount(namespace: string, signal?: AbortSignal): Promise<SyncDevice> {
  const userId = (await sessionOf(namespace)).user.id
  const getAccessToken = async () => (await sessionOf(namespace)).access_token
  return {
    userId,
    api: createApi({ client: getSupabaseClient(), userId, getAccessToken, signal }),
    keyStore: createKeyStore(namespace),
    stateStore: createStateStore(namespace),
  }
}
