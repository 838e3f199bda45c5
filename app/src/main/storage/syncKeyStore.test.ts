/*
 * Tests sync keys through a real JSON store in a temporary folder, so the text on disk can be
 * checked too. A byte-reversing cipher takes the place of system encryption, and variants of it
 * simulate encryption that is missing or fails.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createJsonStore, type JsonStore } from './jsonStore'
import { clearSyncKey, readSyncKey, writeSyncKey } from './syncKeyStore'

let file: string
let store: JsonStore

const working = {
  isEncryptionAvailable: () => true,
  encryptString: (text: string) => Buffer.from(text).reverse(),
  decryptString: (data: Buffer) => data.reverse().toString(),
}
const unavailable = { ...working, isEncryptionAvailable: () => false }

beforeEach(() => {
  file = path.join(mkdtempSync(path.join(os.tmpdir(), 'sync-keys-')), 'e2ee-sync.json')
  store = createJsonStore(() => file)
})
afterEach(() => rmSync(path.dirname(file), { recursive: true }))

it('stores each account’s key separately and encrypted', () => {
  writeSyncKey(store, working, 'user-a', 'first key')
  // The store splits keys at dots. Without sanitising, this id would replace the first account's
  // key with a nested object.
  writeSyncKey(store, working, 'user-a.b', 'second key')
  // Base64 alone would hide the key from a plain search, so that form is ruled out as well.
  expect(readFileSync(file, 'utf8')).not.toMatch(new RegExp(`first key|${btoa('first key')}`))
  expect(readSyncKey(store, working, ' user-a ')).toBe('first key')

  clearSyncKey(store, 'user-a')
  expect(['user-a', 'user-a.b'].map((id) => readSyncKey(store, working, id))).toEqual([null, 'second key'])
})

it.each([
  ['encryption', unavailable, 'user-a', 'key'],
  ['an account', working, ' ', 'key'],
  ['a key', working, 'user-a', ''],
])('stores nothing without %s', (_case, encryption, accountId, dataKey) => {
  expect(writeSyncKey(store, encryption, accountId, dataKey)).toBe(false)
  expect(store.readAll()).toEqual({})
})

it('keeps a key that cannot be decrypted at the moment', () => {
  writeSyncKey(store, working, 'user-a', 'key')
  const reset = {
    ...working,
    decryptString() {
      throw new Error('Error while decrypting')
    },
  }
  // The working cipher comes last to prove that the two failed reads left the entry in place.
  const answers = [unavailable, reset, working].map((encryption) => readSyncKey(store, encryption, 'user-a'))
  expect(answers).toEqual([null, null, 'key'])
})
