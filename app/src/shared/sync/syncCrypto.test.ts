/*
 * Tests the recovery key, the base64 helpers and the encryption of single sync records. The record
 * tests share one random key, one set of metadata and one sealed envelope, which they reopen under
 * other metadata or damage in one place at a time. The expected messages show which check rejects
 * each input.
 */
import { describe, expect, it } from 'vitest'
import { generateRecoveryKey, normalizeRecoveryKey, parseRecoveryKey } from './recoveryKey'
import {
  dataKeyFromBase64,
  decryptRecord,
  deriveSyncKeys,
  encryptRecord,
  generateDataKey,
  paddedSize,
} from './syncCrypto'
import { base64ToBytes, bytesToBase64, SyncDecryptError, seal } from './syncEnvelope'

const { encKey } = deriveSyncKeys(generateDataKey())
const meta = { userId: 'ada', category: 'glossary', recordId: 'a'.repeat(32), version: 3 }
const sealed = encryptRecord(encKey, meta, { term: 'Kubernetes' })

describe('a recovery key', () => {
  it('is four groups of four, and new each time', () => {
    const keys = Array.from({ length: 50 }, generateRecoveryKey)
    expect(new Set(keys).size).toBe(50)
    for (const key of keys) {
      expect(key).toMatch(/^([0-9A-HJKMNP-TV-Z]{4}-){3}[0-9A-HJKMNP-TV-Z]{4}$/)
      expect(normalizeRecoveryKey(key)).toBe(key)
    }
  })

  it.each(['ob1z 0ilx\n2345 6789 ', 'OBIZ011X23456789'])('may be typed as %j', (typed) => {
    expect(normalizeRecoveryKey(typed)).toBe('0B1Z-011X-2345-6789')
  })

  // In turn: 15 characters, 17 characters, a letter outside the alphabet, nothing at all, and a
  // value that is not a string.
  it.each(['0B1Z-011X-2345-678', '0B1Z-011X-2345-6789A', 'UUUU-UUUU-UUUU-UUUU', '', 5])('cannot be %j', (typed) => {
    expect(parseRecoveryKey(typed)).toBeNull()
  })
})

it('base64 matches the standard encoding at every length', () => {
  // Lengths 0 to 39 cover each padding case of base64 many times over; the long one exercises
  // large input.
  for (const length of [...Array(40).keys(), 700_001]) {
    const bytes = Buffer.from(Array.from({ length }, (_, index) => index * 37))
    expect(bytesToBase64(bytes)).toBe(bytes.toString('base64'))
    expect(bytes.equals(base64ToBytes(bytes.toString('base64')))).toBe(true)
  }
  for (const text of ['AAAAA', 'AA-_', 'AA A', null]) expect(() => base64ToBytes(text)).toThrow('Invalid base64')
  expect(() => dataKeyFromBase64(bytesToBase64(new Uint8Array(16)))).toThrow('Invalid data key')
})

describe('a record', () => {
  it('is padded to hide its length', () => {
    // Four bytes of length precede the payload: 252 + 4 just fills 256, while 253 needs 512.
    // Beyond 65,536 the size grows in steps of 65,536.
    const sizes = [0, 252, 253, 65_532, 65_533, 131_068, 131_069].map(paddedSize)
    expect(sizes).toEqual([256, 256, 512, 65_536, 131_072, 131_072, 196_608])
    expect(encryptRecord(encKey, meta, { term: 'x'.repeat(150) })).toHaveLength(sealed.length)
  })

  it('gets a new nonce each time', () => {
    expect(JSON.parse(encryptRecord(encKey, meta, { term: 'Kubernetes' })).nonce).not.toBe(JSON.parse(sealed).nonce)
  })

  // The metadata is authenticated with the ciphertext, so a record moved to another user,
  // category, id or version fails to open even with the right key.
  it.each([{ userId: 'bob' }, { category: 'history' }, { recordId: 'b'.repeat(32) }, { version: 4 }])(
    'does not open as %j',
    (other) => {
      expect(() => decryptRecord(encKey, { ...meta, ...other }, sealed)).toThrow('Authentication failed')
    },
  )

  const changed = (members: object) => JSON.stringify({ ...JSON.parse(sealed), ...members })
  const flipped = base64ToBytes(JSON.parse(sealed).ct).map((byte, index) => (index === 9 ? byte ^ 1 : byte))
  // Seals arbitrary plaintext under the right key and metadata, so that authentication passes and
  // the checks behind it are reached. The metadata string has to match the one that decryption
  // builds.
  const holding = (...bytes: number[]) =>
    seal(encKey, Uint8Array.from(bytes), Buffer.from(`vudedir-sync-v1|ada|glossary|${meta.recordId}|3`))

  // "null" is valid JSON without a version, hence the two undefined. Unreadable base64 in the
  // ciphertext counts as failed authentication, but in the nonce it is reported as such. The bytes
  // 0, 0, 0, 2, 49 announce two bytes and hold one; 0, 0, 0, 1, 123 unpack correctly to a lone
  // "{".
  it.each([
    ['Envelope is not JSON', 'not json'],
    ['Unsupported envelope undefined/undefined', 'null'],
    ['Unsupported envelope 2/xchacha20poly1305', changed({ v: 2 })],
    ['Invalid base64', changed({ nonce: undefined })],
    ['Invalid nonce', changed({ nonce: bytesToBase64(new Uint8Array(23)) })],
    ['Authentication failed', changed({ ct: bytesToBase64(flipped) })],
    ['Authentication failed', changed({ ct: '?' })],
    ['Invalid padding', holding(0, 0, 0)],
    ['Invalid padding', holding(0, 0, 0, 2, 49)],
    ['Payload is not JSON', holding(0, 0, 0, 1, 123)],
  ])('that is damaged fails with "%s"', (message, envelope) => {
    expect(() => decryptRecord(encKey, meta, envelope)).toThrow(new SyncDecryptError(message))
  })
})
