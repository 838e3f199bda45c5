/** The stored form of everything that sync encrypts. It is a wire format: `sync_vectors_v1.json` fixes it for all clients. */
import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { randomBytes } from '@noble/hashes/utils.js'

const ENVELOPE_VERSION = 1
const ENVELOPE_ALG = 'xchacha20poly1305'
const NONCE_BYTES = 24

interface SyncEnvelope {
  v: typeof ENVELOPE_VERSION
  alg: typeof ENVELOPE_ALG
  nonce: string
  /** The ciphertext, followed by the authentication tag. */
  ct: string
}

/** Its message never holds a key or plain text. */
export class SyncDecryptError extends Error {
  override name = 'SyncDecryptError'
}

/** Keeps `String.fromCharCode` below the engine's limit on arguments. */
const CHUNK_BYTES = 8192

export function bytesToBase64(bytes: Uint8Array): string {
  let binary = ''
  for (let start = 0; start < bytes.length; start += CHUNK_BYTES) {
    binary += String.fromCharCode(...bytes.subarray(start, start + CHUNK_BYTES))
  }
  return btoa(binary)
}

export function base64ToBytes(text: unknown): Uint8Array {
  if (typeof text !== 'string' || text.length % 4 || !/^[A-Za-z0-9+/]*={0,2}$/.test(text)) {
    throw new SyncDecryptError('Invalid base64')
  }
  const binary = atob(text)
  return new Uint8Array(binary.length).map((_, index) => binary.charCodeAt(index))
}

export function seal(key: Uint8Array, plaintext: Uint8Array, associatedData: Uint8Array): string {
  const nonce = randomBytes(NONCE_BYTES)
  const envelope: SyncEnvelope = {
    v: ENVELOPE_VERSION,
    alg: ENVELOPE_ALG,
    nonce: bytesToBase64(nonce),
    ct: bytesToBase64(xchacha20poly1305(key, nonce, associatedData).encrypt(plaintext)),
  }
  return JSON.stringify(envelope)
}

export function open(key: Uint8Array, envelopeText: string, associatedData: Uint8Array): Uint8Array {
  const envelope = (parseJson(envelopeText, 'Envelope is not JSON') ?? {}) as Partial<SyncEnvelope>
  if (envelope.v !== ENVELOPE_VERSION || envelope.alg !== ENVELOPE_ALG) {
    throw new SyncDecryptError(`Unsupported envelope ${describe(envelope.v)}/${describe(envelope.alg)}`)
  }
  const nonce = base64ToBytes(envelope.nonce)
  if (nonce.length !== NONCE_BYTES) throw new SyncDecryptError('Invalid nonce')
  try {
    return xchacha20poly1305(key, nonce, associatedData).decrypt(base64ToBytes(envelope.ct))
  } catch {
    throw new SyncDecryptError('Authentication failed')
  }
}

const describe = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value))

/** The parser's own message would quote the text. */
export function parseJson(text: string, failure: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    throw new SyncDecryptError(failure)
  }
}
