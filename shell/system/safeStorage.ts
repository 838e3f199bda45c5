/*
 * Encrypts and decrypts strings with AES-256-GCM under a key kept in a file. The result consists
 * of 3 version bytes, 12 nonce bytes, 16 tag bytes and the encrypted text, so 5 ASCII characters
 * give 36 bytes. Both directions read the key file anew on each call.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { refuseUnknown } from '../missing'

const VERSION = Buffer.from('s01')
const NONCE_BYTES = 12
const TAG_BYTES = 16

/** Encrypts with a key that only this user can read, instead of using the system keychain. */
export function createSafeStorage(keyFile: () => string) {
  const members = {
    isEncryptionAvailable: () => true,
    encryptString: (text: string) => {
      // GCM must not use the same nonce twice under one key, so each text gets a new random one.
      const nonce = randomBytes(NONCE_BYTES)
      const cipher = createCipheriv('aes-256-gcm', readKey(keyFile()), nonce)
      const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
      return Buffer.concat([VERSION, nonce, cipher.getAuthTag(), encrypted])
    },
    decryptString: (data: Buffer) => {
      if (!data.subarray(0, VERSION.length).equals(VERSION))
        throw new Error('Error while decrypting the ciphertext provided to safeStorage.decryptString.')
      const nonce = data.subarray(VERSION.length, VERSION.length + NONCE_BYTES)
      const tag = data.subarray(VERSION.length + NONCE_BYTES, VERSION.length + NONCE_BYTES + TAG_BYTES)
      const decipher = createDecipheriv('aes-256-gcm', readKey(keyFile()), nonce).setAuthTag(tag)
      const encrypted = data.subarray(VERSION.length + NONCE_BYTES + TAG_BYTES)
      // `final` throws if the tag does not match, so altered data or another key gives an error
      // instead of wrong text.
      return Buffer.concat([decipher.update(encrypted), decipher.final()]).toString('utf8')
    },
  } satisfies Partial<Electron.SafeStorage>
  return refuseUnknown(members, 'electron.safeStorage')
}

/**
 * Creates the key on first use, with the 32 bytes that AES-256 needs. If the file is lost, a new
 * key replaces it and older data can no longer be decrypted.
 */
function readKey(file: string): Buffer {
  if (!existsSync(file)) {
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, randomBytes(32), { mode: 0o600 })
  }
  return readFileSync(file)
}
