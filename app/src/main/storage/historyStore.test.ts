import { mkdtempSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { HistoryEntry } from '../../shared/historyEntry'
import { allAccountsHistory, createHistoryStore, otherAccountsHistory, withoutHistoryKeys } from './historyStore'
import { createJsonStore, type JsonStore } from './jsonStore'

let folder: string
let store: JsonStore
let pendingStore: JsonStore
/** The system's encryption key; undefined while the user denies the keychain prompt. */
let key: string | undefined

const encryption = {
  isEncryptionAvailable: () => key !== undefined,
  encryptString: (text: string) => Buffer.from(`${key}${text}`),
  decryptString: (data: Buffer) => {
    const text = data.toString()
    if (key === undefined || !text.startsWith(key)) throw new Error('Error while decrypting')
    return text.slice(key.length)
  },
}

beforeEach(() => {
  folder = mkdtempSync(path.join(os.tmpdir(), 'history-'))
  store = createJsonStore(() => path.join(folder, 'settings.json'))
  pendingStore = createJsonStore(() => path.join(folder, 'pending.json'))
  key = 'k1:'
})
afterEach(() => rmSync(folder, { recursive: true }))

const entry = (timestamp: number, text = `text ${timestamp}`): HistoryEntry => ({ timestamp, text })
/** Each call simulates a new start of the application. */
const start = () => createHistoryStore(store, pendingStore, encryption)
const read = (accountId: unknown) => start().readHistory(accountId)
const write = (accountId: unknown, ...list: HistoryEntry[]) => start().writeHistory(accountId, list)
const encrypted = (...list: HistoryEntry[]) => encryption.encryptString(JSON.stringify(list)).toString('base64')

it('stores each account’s history separately and encrypted', () => {
  write('user-a', entry(1, 'secret'))
  write('user-b', entry(2))
  expect(['user-a', 'user-b', 'user-c', 'anon'].map(read)).toEqual([[entry(1, 'secret')], [entry(2)], [], []])
  expect(JSON.stringify(store.readAll())).not.toContain('secret')
})

it('adds or replaces a single entry, but only if the stored list is readable', () => {
  write('user-a', entry(1), entry(2))
  expect([entry(1, 'new'), entry(3)].map((each) => start().writeEntry('user-a', each))).toEqual([true, true])
  expect(start().writeEntry('user-b', entry(4))).toBe(false)
  key = 'k2:'
  expect(start().writeEntry('user-a', entry(4))).toBe(false)
  key = 'k1:'
  expect(read('user-a')).toEqual([entry(1, 'new'), entry(2), entry(3)])
})

describe('a pending entry', () => {
  const pending = (timestamp: number, text = ''): HistoryEntry => ({ timestamp, text, status: 'pending' })
  let histories: ReturnType<typeof start>
  beforeEach(() => {
    histories = start()
    histories.writeHistory('user-a', [entry(1)])
    histories.writeEntry('user-a', pending(2))
  })

  it('survives a crash, encrypted, without the history being rewritten', () => {
    histories.writeEntry('user-a', pending(2, 'secret'))
    expect(store.get('transcriptionHistoryByAccount.user-a')).toBe(encrypted(entry(1)))
    expect(JSON.stringify(pendingStore.readAll())).not.toContain('secret')
    expect(['user-a', 'user-b'].map(read)).toEqual([[entry(1), pending(2, 'secret')], []])
    expect(start().readAllHistories('user-b').others.entries).toEqual([entry(1), pending(2, 'secret')])
  })

  it('is kept when another dictation ends, and replaced when its own dictation ends', () => {
    histories.writeEntry('user-a', pending(3))
    histories.writeEntry('user-a', entry(2))
    expect(read('user-a')).toEqual([entry(1), entry(2), pending(3)])
  })

  it.each<[string, () => unknown]>([
    ['deleted', () => histories.writeHistory('user-a', [])],
    ['cleared', () => histories.clearHistory('user-a')],
    ['wiped with the settings', () => store.replaceAll({})],
  ])('does not come back after it was %s', (_how, remove) => {
    remove()
    expect(read('user-a')).toEqual([])
  })
})

it.each([
  ['user-a.evil', 'user-a_evil'],
  [' user-a ', 'user-a'],
  ['  ', 'anon'],
  [undefined, 'anon'],
  ['__proto__', '__proto__'],
  ['ü'.repeat(200), '_'.repeat(128)],
])('stores the history of %j as %s', (accountId, id) => {
  write(accountId, entry(1))
  expect(Object.keys(store.get('transcriptionHistoryByAccount', {}))).toEqual([id])
  expect(read(accountId)).toEqual([entry(1)])
})

describe('a history that cannot be decrypted', () => {
  beforeEach(() => {
    write('user-a', entry(1), entry(2, 'old'))
    key = 'k2:'
  })

  it('survives later writes, and is restored when its key is available again', () => {
    expect(read('user-a')).toEqual([])
    write('user-a', entry(3))
    write('user-a', entry(3), entry(4))
    expect(read('user-a')).toEqual([entry(3), entry(4)])
    key = 'k3:'
    write('user-a', entry(2, 'new'))
    key = 'k1:'
    expect(read('user-a')).toEqual([entry(1), entry(2, 'old')])
    key = 'k2:'
    expect(read('user-a')).toEqual([entry(3), entry(4)])
  })

  it('does not override newer versions of its entries', () => {
    write('user-a', entry(2, 'new'))
    const stored = store.readAll()
    key = 'k1:'
    // The same key for both, as after a restored keychain.
    store.set('transcriptionHistoryByAccount.user-a', encrypted(entry(2, 'new')))
    expect(read('user-a')).toEqual([entry(1), entry(2, 'new')])
    expect(store.has('transcriptionHistoryByAccount.user-a:unreadable')).toBe(false)
    expect(read('user-a')).toEqual([entry(1), entry(2, 'new')])
    expect(otherAccountsHistory(stored, 'user-a')).toEqual({})
  })

  it('is deleted when the account is cleared', () => {
    write('user-a', entry(3))
    expect(start().clearHistory('user-a')).toBe(true)
    key = 'k1:'
    expect(read('user-a')).toEqual([])
    key = undefined
    expect(start().clearHistory('user-a')).toBe(false)
    expect(store.get('transcriptionHistoryByAccount')).toEqual({})
  })
})

it('is locked, not empty, while decryption is unavailable', () => {
  write('user-a', entry(1))
  const isLocked = (accountId: string) => start().isHistoryLocked(accountId)
  expect(isLocked('user-a')).toBe(false)
  key = undefined
  expect([isLocked('user-a'), isLocked('user-b')]).toEqual([true, false])
  expect([read('user-a'), write('user-a', entry(2))]).toEqual([[], false])
  store.set('transcriptionHistory', [entry(3)])
  expect([isLocked('user-b'), isLocked('anon')]).toEqual([true, false])
  key = 'k1:'
  expect(read('user-a')).toEqual([entry(1)])
})

describe('the legacy shared history', () => {
  const legacy = [entry(1), entry(2)]
  const keep = (value: unknown, meta?: object) => {
    store.set('transcriptionHistory', value)
    if (meta) store.set('transcriptionHistoryMeta', meta)
  }

  it.each<[form: string, keepIt: () => void]>([
    ['a list', () => keep(legacy)],
    ['a record', () => keep({ history: legacy })],
    ['an encrypted list', () => keep(encrypted(...legacy), { encrypted: true, version: 1 })],
  ])('is given, as %s, to the first account that signs in', (_form, keepIt) => {
    keepIt()
    write('user-own', entry(9))
    expect([read('anon'), read('user-own')]).toEqual([[], [entry(9)]])
    expect([read('user-a'), read('user-b'), read('user-a')]).toEqual([legacy, [], legacy])
    expect(allAccountsHistory(store.readAll())).toEqual({
      transcriptionHistoryByAccount: { 'user-own': expect.any(String), 'user-a': expect.any(String) },
    })
  })

  it.each<[why: string, keyThen: string | undefined]>([
    ['the system has no key', undefined],
    ['the key is different', 'k2:'],
  ])('is kept while %s', (_why, keyThen) => {
    keep(encrypted(...legacy), { encrypted: true, version: 1 })
    key = keyThen
    expect(read('user-a')).toEqual([])
    key = 'k1:'
    expect(read('user-a')).toEqual(legacy)
  })
})

it('keeps histories out of backups, and preserves them when the settings are cleared or replaced', () => {
  const histories = {
    transcriptionHistory: 'old',
    transcriptionHistoryMeta: { encrypted: true },
    transcriptionHistoryByAccount: { 'user-a': 'A', 'user-a:unreadable': 'A1', 'user-b': 'B' },
  }
  const content = { hotkey: 'Alt+Space', ...histories }
  expect(withoutHistoryKeys(content)).toEqual({ hotkey: 'Alt+Space' })
  expect(otherAccountsHistory(content, 'user-a')).toEqual({ transcriptionHistoryByAccount: { 'user-b': 'B' } })
  expect(allAccountsHistory(content)).toEqual(histories)
  expect([withoutHistoryKeys(), otherAccountsHistory({}, 'a'), allAccountsHistory()]).toEqual([{}, {}, {}])
})
