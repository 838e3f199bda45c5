/** The backend's two sync tables and its write function, for one account. */
import type { SupabaseClient } from '@supabase/supabase-js'
import type { SyncCategory } from '../../shared/sync/syncPayloads'
import { SyncError } from './syncError'

/** A request that hangs would hold up every later sync. */
const REQUEST_TIMEOUT_MS = 120_000
/** What `sync_put_records` fails with when the account has no key row. */
const NO_KEY_ROW = 'P0002'

export interface SyncKeyRow {
  key_version: number
  wrapped_dk: string
  kdf_salt: string
  kdf_params: object
  consent_version: string
}

export interface SyncPutItem {
  category: SyncCategory
  record_id: string
  version: number
  deleted: boolean
  /** Null for a deletion. */
  ciphertext: string | null
}

export interface SyncRecord extends SyncPutItem {
  /** Grows with every write of the account. */
  seq: number
}

export interface SyncPutResult {
  record_id: string
  status: 'ok' | 'conflict'
  /** The version that is now stored. 0 when the server holds no such record. */
  version: number
}

export interface SyncConnection {
  client: SupabaseClient
  userId: string
  /** The token of this user, asked for before each request. It fails when the user is no longer signed in. */
  getAccessToken(): Promise<string>
  signal?: AbortSignal
}

interface Request {
  abortSignal(signal: AbortSignal): Request
  setHeader(name: string, value: string): Request
  retry(isOn: boolean): PromiseLike<{ data: unknown; error: { code?: string; message: string } | null }>
}

export type SyncApi = ReturnType<typeof createApi>

export function createApi({ client, userId, getAccessToken, signal }: SyncConnection) {
  /**
   * Left to itself the client would use the token of whoever is signed in by now. The records would then be written into another
   * account, or the key row would look deleted.
   */
  async function send<Row>(request: Request): Promise<Row[]> {
    const token = await getAccessToken()
    const timeout = AbortSignal.timeout(REQUEST_TIMEOUT_MS)
    const { data, error } = await request
      .abortSignal(signal ? AbortSignal.any([signal, timeout]) : timeout)
      .setHeader('Authorization', `Bearer ${token}`)
      .retry(false)
    if (error) throw new SyncError(error.code === NO_KEY_ROW ? 'NOT_ENABLED' : 'SERVER_ERROR', error.message)
    return Array.isArray(data) ? data : []
  }

  return {
    async fetchKeyRow() {
      const request = client.from('sync_keys').select('wrapped_dk, kdf_salt, key_version').eq('user_id', userId)
      const [row] = await send<Pick<SyncKeyRow, 'wrapped_dk' | 'kdf_salt'>>(request)
      return row ?? null
    },

    async insertKeyRow(row: SyncKeyRow): Promise<void> {
      await send(client.from('sync_keys').insert({ ...row, user_id: userId }))
    },

    async deleteAll(): Promise<void> {
      await send(client.from('sync_records').delete().eq('user_id', userId))
      await send(client.from('sync_keys').delete().eq('user_id', userId))
    },

    pullSince: (seq: number, limit: number) =>
      send<SyncRecord>(
        client
          .from('sync_records')
          .select('category, record_id, version, seq, deleted, ciphertext')
          .eq('user_id', userId)
          .gt('seq', seq)
          .order('seq', { ascending: true })
          .limit(limit),
      ),

    putRecords: (items: SyncPutItem[]) => send<SyncPutResult>(client.rpc('sync_put_records', { p_records: items })),
  }
}
