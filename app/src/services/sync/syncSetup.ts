/** How a device gets the account's data key, and how it gives it up. */
import { generateRecoveryKey, parseRecoveryKey } from '../../shared/sync/recoveryKey'
import {
  dataKeyFromBase64,
  dataKeyToBase64,
  deriveKeyEncryptionKey,
  deriveSyncKeys,
  generateDataKey,
  generateKdfSalt,
  KEY_VERSION,
  type SyncKeys,
  unwrapDataKey,
  wrapDataKey,
} from '../../shared/sync/syncCrypto'
import { base64ToBytes, bytesToBase64, SyncDecryptError } from '../../shared/sync/syncEnvelope'
import type { SyncApi } from './syncApi'
import { SyncError } from './syncError'
import { joinedState, keptState, loadState, type SyncStateStore } from './syncState'

const CONSENT_VERSION = 'e2ee-sync-2026-11-03'
const KDF_PARAMS = { alg: 'hkdf-sha256', recoveryKey: 'crockford-base32-80' }

/** The data key of one account on this device, as base64. */
export interface SyncKeyStore {
  get(): Promise<string | null>
  set(dataKey: string): Promise<{ success: boolean }>
  clear(): Promise<unknown>
}

export interface SyncDevice {
  userId: string
  api: SyncApi
  keyStore: SyncKeyStore
  stateStore: SyncStateStore
}

/** On the account's first device. The recovery key is stored nowhere: the caller shows it once. */
export async function enableSync(device: SyncDevice): Promise<{ recoveryKey: string }> {
  const { api, userId } = device
  if (await api.fetchKeyRow()) {
    throw new SyncError('ALREADY_ENABLED', 'Sync is already on for this account; connect with the recovery key')
  }
  const dataKey = generateDataKey()
  const salt = generateKdfSalt()
  const recoveryKey = generateRecoveryKey()
  const wrappedKey = wrapDataKey(dataKey, deriveKeyEncryptionKey(readRecoveryKey(recoveryKey), salt, userId), userId)
  await api.insertKeyRow({
    key_version: KEY_VERSION,
    wrapped_dk: wrappedKey,
    kdf_salt: bytesToBase64(salt),
    kdf_params: KDF_PARAMS,
    consent_version: CONSENT_VERSION,
  })
  try {
    await join(device, dataKey, wrappedKey)
  } catch (error) {
    // The account would stay locked with a key that nobody has.
    await api.deleteAll().catch((failure) => console.warn('[Sync] Failed to take the new key back', failure))
    throw error
  }
  return { recoveryKey }
}

/** On every further device, with the key as it was typed. */
export async function connectWithRecoveryKey(device: SyncDevice & { recoveryKey: string }): Promise<void> {
  const { api, userId } = device
  const recoveryKey = readRecoveryKey(device.recoveryKey)
  const row = await api.fetchKeyRow()
  if (!row) throw new SyncError('NOT_ENABLED', 'Sync is not on for this account')

  let dataKey: Uint8Array
  try {
    const kek = deriveKeyEncryptionKey(recoveryKey, base64ToBytes(row.kdf_salt), userId)
    dataKey = unwrapDataKey(row.wrapped_dk, kek, userId)
  } catch (error) {
    throw error instanceof SyncDecryptError ? new SyncError('WRONG_RECOVERY_KEY') : error
  }
  await join(device, dataKey, row.wrapped_dk)
}

function readRecoveryKey(typed: string): Uint8Array {
  const bytes = parseRecoveryKey(typed)
  if (!bytes) throw new SyncError('INVALID_RECOVERY_KEY_FORMAT')
  return bytes
}

async function join({ keyStore, stateStore }: SyncDevice, dataKey: Uint8Array, wrappedKey: string): Promise<void> {
  const { success } = await keyStore.set(dataKeyToBase64(dataKey)).catch((error) => {
    console.warn('[Sync] Failed to store sync key', error)
    return { success: false }
  })
  if (!success) throw new SyncError('KEY_STORAGE_UNAVAILABLE', 'The OS could not store the sync key securely')
  stateStore.save(joinedState(loadState(stateStore), wrappedKey))
}

/** Deleting on the server needs no key, so it is also the way out for a user who has lost theirs. */
export async function disableSync(device: SyncDevice & { deleteServerData: boolean }): Promise<void> {
  if (device.deleteServerData) await device.api.deleteAll()
  await device.keyStore.clear()
  device.stateStore.save(device.deleteServerData ? null : keptState(loadState(device.stateStore)))
}

/** Null when the device has no usable data key. */
export async function loadSyncKeys(keyStore: SyncKeyStore): Promise<SyncKeys | null> {
  const stored = await keyStore.get()
  try {
    return stored ? deriveSyncKeys(dataKeyFromBase64(stored)) : null
  } catch {
    return null
  }
}
