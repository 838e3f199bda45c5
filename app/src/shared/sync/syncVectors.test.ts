/** The file is frozen. If a test here fails, the code has broken the format that stored data and other clients rely on. */
import { createHmac, hkdfSync } from 'node:crypto'
import sodium from 'libsodium-wrappers'
import { beforeAll, describe, expect, it } from 'vitest'
import { parseRecoveryKey } from './recoveryKey'
import vectors from './sync_vectors_v1.json'
import {
  dataKeyFromBase64,
  dataKeyToBase64,
  decryptRecord,
  deriveKeyEncryptionKey,
  deriveSyncKeys,
  encryptRecord,
  recordIdFor,
  unwrapDataKey,
} from './syncCrypto'
import { base64ToBytes } from './syncEnvelope'
import { naturalKeyOf, type SyncCategory, type SyncPayload, sanitizePayload } from './syncPayloads'

const { userId, records } = vectors
/**
 * Taken straight from the frozen data key, so a fault in unwrapping fails only the tests that
 * unwrap.
 */
const keys = deriveSyncKeys(dataKeyFromBase64(vectors.dataKeyB64))

describe('this client', () => {
  it('unwraps the data key', () => {
    const recoveryKey = parseRecoveryKey(vectors.recoveryKey) as Uint8Array
    const kek = deriveKeyEncryptionKey(recoveryKey, base64ToBytes(vectors.kdfSaltB64), userId)
    expect(dataKeyToBase64(unwrapDataKey(vectors.wrappedDataKey, kek, userId))).toBe(vectors.dataKeyB64)
  })

  it.each(records)('cleans, names and opens record $version ($category)', (record) => {
    const category = record.category as SyncCategory
    const payload = sanitizePayload(category, record.input) as SyncPayload
    // Compared as text, because the sealed bytes and the fingerprint depend on the order of the
    // members.
    expect(JSON.stringify(payload)).toBe(JSON.stringify(record.payload))
    expect(naturalKeyOf(category, payload)).toBe(record.naturalKey)
    expect(recordIdFor(keys.idKey, category, record.naturalKey)).toBe(record.recordId)
    expect(decryptRecord(keys.encKey, { userId, ...record }, record.ciphertext)).toEqual(record.payload)
  })
})

// Labels, associated data and layouts are spelled out here instead of imported, so a changed
// constant in `syncCrypto` cannot change both sides at once.
describe('a second implementation, on Node’s crypto and libsodium', () => {
  beforeAll(() => sodium.ready)

  const bytes = (base64: string) => Buffer.from(base64, 'base64')
  // HKDF treats a missing salt as one hash length of zeros, 32 bytes for SHA-256, so this default
  // matches `deriveSyncKeys`, which passes no salt.
  const derive = (secret: Buffer, info: string, salt = Buffer.alloc(32)) =>
    Buffer.from(hkdfSync('sha256', secret, salt, info, 32))

  function open(key: Buffer, envelope: string, associatedData: string): Buffer {
    // The pattern fixes the order of the members and allows no spaces between them. A nonce of 24
    // bytes is exactly 32 base64 characters, without padding.
    const [, nonce = '', ct = ''] =
      /^{"v":1,"alg":"xchacha20poly1305","nonce":"(.{32})","ct":"(.+)"}$/.exec(envelope) ?? []
    return Buffer.from(
      sodium.crypto_aead_xchacha20poly1305_ietf_decrypt(null, bytes(ct), associatedData, bytes(nonce), key),
    )
  }

  it('unwraps the data key', () => {
    // Reads the key as one base-32 number, five bits for each character: "1A" gives 1 * 32 + 10 =
    // 42.
    const number = [...vectors.recoveryKey.replaceAll('-', '')].reduce(
      (sum, character) => sum * 32n + BigInt('0123456789ABCDEFGHJKMNPQRSTVWXYZ'.indexOf(character)),
      0n,
    )
    // `toString(16)` drops leading zeros, so padding to 20 digits restores the full 10 bytes.
    const recoveryKey = Buffer.from(number.toString(16).padStart(20, '0'), 'hex')
    const kek = derive(recoveryKey, `vudedir-sync-v1/kek|${userId}`, bytes(vectors.kdfSaltB64))
    const dataKey = open(kek, vectors.wrappedDataKey, `vudedir-sync-v1|${userId}|data-key|1`)
    expect(dataKey.toString('base64')).toBe(vectors.dataKeyB64)
  })

  it.each(records)('names and opens record $version, as frozen and as sealed today', (record) => {
    const { category, recordId, version, payload } = record
    const idKey = derive(bytes(vectors.dataKeyB64), 'vudedir-sync-v1/record-id')
    const mac = createHmac('sha256', idKey).update(`${category}\n${record.naturalKey}`).digest('hex')
    expect(mac.slice(0, 32)).toBe(recordId)

    const text = Buffer.from(JSON.stringify(payload))
    // The smallest bucket: a big-endian length in 4 bytes, the JSON, then zeros. It has room for a
    // payload of up to 252 bytes.
    const padded = Buffer.alloc(256)
    padded.writeUInt32BE(text.length)
    text.copy(padded, 4)
    const encKey = derive(bytes(vectors.dataKeyB64), 'vudedir-sync-v1/record-enc')
    // A random nonce makes each sealing differ, so the new envelope is opened and its padded
    // plaintext compared, not its text.
    for (const envelope of [record.ciphertext, encryptRecord(keys.encKey, { userId, ...record }, payload)]) {
      expect(open(encKey, envelope, `vudedir-sync-v1|${userId}|${category}|${recordId}|${version}`)).toEqual(padded)
    }
  })
})
