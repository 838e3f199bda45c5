/** Each account's sync data key, encrypted with the operating system's key. Without that encryption no key is kept. */
import { type Encryption, sanitizeAccountId } from './historyStore'
import type { JsonStore } from './jsonStore'

const SYNC_KEYS_KEY = 'e2eeSyncDataKeys'

/** Unlike a history, a key never belongs to the signed-out account. */
const accountKey = (accountId: unknown) =>
  typeof accountId === 'string' && accountId.trim() ? `${SYNC_KEYS_KEY}.${sanitizeAccountId(accountId)}` : null

/** Returns whether the key is stored. */
export function writeSyncKey(store: JsonStore, encryption: Encryption, accountId: unknown, dataKey: unknown): boolean {
  const key = accountKey(accountId)
  if (!key || typeof dataKey !== 'string' || !dataKey || !encryption.isEncryptionAvailable()) return false
  store.set(key, encryption.encryptString(dataKey).toString('base64'))
  return true
}

/** An entry that cannot be decrypted stays in the file: the system's key may come back. */
export function readSyncKey(store: JsonStore, encryption: Encryption, accountId: unknown): string | null {
  const key = accountKey(accountId)
  const stored = key && encryption.isEncryptionAvailable() && store.get(key, '')
  if (!stored) return null
  try {
    return encryption.decryptString(Buffer.from(stored, 'base64'))
  } catch {
    return null
  }
}

export function clearSyncKey(store: JsonStore, accountId: unknown): void {
  const key = accountKey(accountId)
  if (key) store.delete(key)
}
