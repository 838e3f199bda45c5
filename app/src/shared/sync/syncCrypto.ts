/**
 * The keys of an account and its encrypted records. The recovery key unwraps the data key, and the data key gives one key that
 * seals records and one that names them. Changing a label or a layout here locks every user out of their data.
 */
import { hkdf } from '@noble/hashes/hkdf.js'
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, randomBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base64ToBytes, bytesToBase64, open, parseJson, SyncDecryptError, seal } from './syncEnvelope'

export const KEY_VERSION = 1
const DATA_KEY_BYTES = 32
const KDF_SALT_BYTES = 16
const DERIVED_KEY_BYTES = 32
const RECORD_ID_BYTES = 16

const LENGTH_BYTES = 4
const MIN_BUCKET = 256
const LARGE_BUCKET_STEP = 65536

const INFO_KEK = 'vudedir-sync-v1/kek'
const INFO_RECORD_ENC = 'vudedir-sync-v1/record-enc'
const INFO_RECORD_ID = 'vudedir-sync-v1/record-id'
const SYNC_AAD_PREFIX = 'vudedir-sync-v1'
const DATA_KEY_AAD_TAG = 'data-key'

export interface SyncKeys {
  encKey: Uint8Array
  idKey: Uint8Array
}

/** A record opens only under the values that it was sealed with, so the server cannot pass one off as another. */
export interface SyncRecordMeta {
  userId: string
  category: string
  recordId: string
  version: number
}

export const generateDataKey = (): Uint8Array => randomBytes(DATA_KEY_BYTES)
export const generateKdfSalt = (): Uint8Array => randomBytes(KDF_SALT_BYTES)

const derive = (secret: Uint8Array, info: string, salt?: Uint8Array): Uint8Array =>
  hkdf(sha256, secret, salt, utf8ToBytes(info), DERIVED_KEY_BYTES)

/** No slow password hash is needed: the recovery key is random, not chosen by a person. */
export const deriveKeyEncryptionKey = (recoveryKey: Uint8Array, salt: Uint8Array, userId: string) =>
  derive(recoveryKey, `${INFO_KEK}|${userId}`, salt)

export const deriveSyncKeys = (dataKey: Uint8Array): SyncKeys => ({
  encKey: derive(dataKey, INFO_RECORD_ENC),
  idKey: derive(dataKey, INFO_RECORD_ID),
})

const associatedData = (...fields: (string | number)[]) => utf8ToBytes([SYNC_AAD_PREFIX, ...fields].join('|'))
const dataKeyAad = (userId: string) => associatedData(userId, DATA_KEY_AAD_TAG, KEY_VERSION)
const recordAad = ({ userId, category, recordId, version }: SyncRecordMeta) =>
  associatedData(userId, category, recordId, version)

function checkDataKey(bytes: Uint8Array): Uint8Array {
  if (bytes.length !== DATA_KEY_BYTES) throw new SyncDecryptError('Invalid data key')
  return bytes
}

export const wrapDataKey = (dataKey: Uint8Array, kek: Uint8Array, userId: string): string =>
  seal(kek, dataKey, dataKeyAad(userId))

export const unwrapDataKey = (envelope: string, kek: Uint8Array, userId: string): Uint8Array =>
  checkDataKey(open(kek, envelope, dataKeyAad(userId)))

export const dataKeyToBase64 = bytesToBase64
export const dataKeyFromBase64 = (text: string): Uint8Array => checkDataKey(base64ToBytes(text))

/** Equal on all devices of the account, and meaningless to the server. */
export const recordIdFor = (idKey: Uint8Array, category: string, naturalKey: string): string =>
  bytesToHex(hmac(sha256, idKey, utf8ToBytes(`${category}\n${naturalKey}`)).subarray(0, RECORD_ID_BYTES))

/** Records come in a few sizes, so that the server does not learn how long a dictation is. */
export function paddedSize(payloadBytes: number): number {
  const needed = LENGTH_BYTES + payloadBytes
  if (needed > LARGE_BUCKET_STEP) return Math.ceil(needed / LARGE_BUCKET_STEP) * LARGE_BUCKET_STEP
  let size = MIN_BUCKET
  while (size < needed) size *= 2
  return size
}

function pad(payload: Uint8Array): Uint8Array {
  const padded = new Uint8Array(paddedSize(payload.length))
  new DataView(padded.buffer).setUint32(0, payload.length)
  padded.set(payload, LENGTH_BYTES)
  return padded
}

function unpad(padded: Uint8Array): Uint8Array {
  const room = padded.length - LENGTH_BYTES
  const length = room < 0 ? 0 : new DataView(padded.buffer, padded.byteOffset).getUint32(0)
  if (length > room) throw new SyncDecryptError('Invalid padding')
  return padded.subarray(LENGTH_BYTES, LENGTH_BYTES + length)
}

export const encryptRecord = (encKey: Uint8Array, meta: SyncRecordMeta, payload: unknown): string =>
  seal(encKey, pad(utf8ToBytes(JSON.stringify(payload))), recordAad(meta))

/** The caller sanitises the payload. */
export function decryptRecord(encKey: Uint8Array, meta: SyncRecordMeta, envelope: string): unknown {
  const payload = unpad(open(encKey, envelope, recordAad(meta)))
  return parseJson(new TextDecoder().decode(payload), 'Payload is not JSON')
}
