/*
 * Runs the history store on a real settings store and change file in a temporary folder, with only
 * the encryption faked. Every read and write goes through a newly created history store, so
 * whatever a test sees must have come from the settings or the change file. The shared `key` acts
 * as the system's key: changing it makes earlier values undecryptable, and unsetting it makes
 * encryption unavailable. The cases follow entries from a stored list through pending changes,
 * set-aside values and the legacy shared history, and check that each account gets back what
 * belongs to it.
 */
import { appendFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { HistoryChange, HistoryEntry } from '../../shared/historyEntry'
import { type ChangeFile, createChangeFile } from './changeFile'
import { allAccountsHistory, createHistoryStore, otherAccountsHistory, withoutHistoryKeys } from './historyStore'
import { createJsonStore, type JsonStore } from './jsonStore'

let folder: string
let store: JsonStore
let changeFile: ChangeFile
/** The system's encryption key; undefined while the user denies the keychain prompt. */
let key: string | undefined

/**
 * The text is prefixed with the current key, so decryption fails once the key differs: a list
 * written under `k1:` throws under `k2:` and is readable again when `k1:` returns. The history
 * store encodes the result as base64, which is why a plain search for an entry's text finds
 * nothing.
 */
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
  changeFile = createChangeFile(() => pendingFile())
  // Many tests replace or unset the key, so each one has to start from the same value.
  key = 'k1:'
})
afterEach(() => rmSync(folder, { recursive: true }))

const entry = (timestamp: number, text = `text ${timestamp}`): HistoryEntry => ({ timestamp, text })
/** Each call simulates a new start of the application. */
const start = () => createHistoryStore(store, changeFile, encryption)
/**
 * Takes a single parameter, so it can be passed to `map` directly: the index and the array are
 * ignored.
 */
const read = (accountId: unknown) => start().readHistory(accountId)
const write = (accountId: unknown, ...list: HistoryEntry[]) => start().writeHistory(accountId, list)
const pendingFile = () => path.join(folder, 'pending.json')
const decrypted = (text: unknown) => JSON.parse(encryption.decryptString(Buffer.from(String(text), 'base64')))
/**
 * Builds a value in the stored form without going through the history store, to plant lists that
 * `writeHistory` would not produce at that point.
 */
const encrypted = (...list: HistoryEntry[]) => encryption.encryptString(JSON.stringify(list)).toString('base64')

it('stores each account’s history separately and encrypted', () => {
  write('user-a', entry(1, 'secret'))
  write('user-b', entry(2))
  expect(['user-a', 'user-b', 'user-c', 'anon'].map(read)).toEqual([[entry(1, 'secret')], [entry(2)], [], []])
  expect(JSON.stringify(store.readAll())).not.toContain('secret')
})

describe('a change', () => {
  const pending = (timestamp: number): HistoryEntry => ({ timestamp, text: '', status: 'pending' })
  const deletion = (timestamp: number): HistoryChange => ({ timestamp, isDeleted: true })
  const change = (...changes: HistoryChange[]) => start().changeHistory('user-a', changes)
  const stored = () => store.get('transcriptionHistoryByAccount.user-a')

  // Both accounts need a stored list first, because `changeHistory` refuses a change without one.
  beforeEach(() => {
    write('user-a', entry(1), entry(2))
    write('user-b', entry(5))
  })

  // The three batches apply in order to [1, 2]: entry 1 gets a new text, entry 3 is pending and
  // then finished, entry 4 is added and deleted again, and entry 2 is deleted. That leaves 1 and
  // 3, while the stored text stays the same.
  it('is kept, encrypted, without the stored list being rewritten', () => {
    const before = stored()
    change(entry(1, 'secret'), pending(3))
    change(entry(3), entry(4))
    change(deletion(2), deletion(4))
    expect(stored()).toBe(before)
    expect(readFileSync(pendingFile(), 'utf8')).not.toContain('secret')
    expect(['user-a', 'user-b'].map(read)).toEqual([[entry(1, 'secret'), entry(3)], [entry(5)]])
    // Another account's entries must include its pending changes, not just its stored list.
    expect(start().readAllHistories('user-b').others.entries).toContainEqual(entry(3))
  })

  it('is refused without a list that it could belong to, or without a key', () => {
    expect(start().changeHistory('user-new', [entry(1)])).toBe(false)
    key = undefined
    expect(change(entry(3))).toBe(false)
  })

  it('survives the loss of the settings file, from which the rest is restored later', () => {
    change(entry(3))
    // Only the settings are emptied; the change file still holds entry 3. `storeChanges` must skip
    // the account, because storing [3] as its list would make the history look complete and hide
    // that the rest is missing.
    store.replaceAll({})
    start().storeChanges()
    expect([start().isHistoryStored('user-a'), read('user-a')]).toEqual([false, [entry(3)]])
    write('user-a', entry(2), entry(3))
    expect(read('user-a')).toEqual([entry(2), entry(3)])
  })

  it.each<[string, () => unknown]>([
    ['cleared', () => start().clearHistory('user-a')],
    ['replaced by an empty list', () => write('user-a')],
  ])('does not come back after the history was %s', (_how, remove) => {
    change(entry(3))
    remove()
    expect(read('user-a')).toEqual([])
  })

  // Under `k2:` neither the list nor the change can be read, so `storeChanges` sets both aside and
  // stores an empty list. They are kept in the order list, then change: replayed the other way
  // round, the list would bring entry 1 back after its deletion.
  it('that cannot be decrypted is set aside, and restored when its key is available again', () => {
    change(entry(3), deletion(1))
    key = 'k2:'
    start().storeChanges()
    expect(read('user-a')).toEqual([])
    key = 'k1:'
    expect(read('user-a')).toEqual([entry(2), entry(3)])
  })

  /** Runs the job once for each of its writes, with the process dying just before that write. */
  function atEachKill(job: () => unknown, check: () => void) {
    // Each round starts again from this state, so that writes made before one kill do not carry
    // over to the next.
    const before = { settings: store.readAll(), pending: readFileSync(pendingFile()) }
    const { set } = store
    const { add, remove } = changeFile
    // `writes` is the number of writes that succeed before the process dies. A job with two writes
    // runs three times: killed before the first, killed before the second, and completed. The
    // round without a kill ends the loop, so afterwards the files hold the finished result.
    for (let writes = 0, isDead = true; isDead; writes++) {
      store.replaceAll(before.settings)
      writeFileSync(pendingFile(), before.pending)
      let left = writes
      isDead = false
      const mortal =
        <Args extends unknown[]>(write: (...args: Args) => void) =>
        (...args: Args) => {
          // Once the allowance is used up, `left` stays below zero and later writes fail as well,
          // as they would in a dead process.
          if (left-- > 0) return write(...args)
          isDead = true
          throw new Error('killed')
        }
      Object.assign(store, { set: mortal(set) })
      Object.assign(changeFile, { add: mortal(add), remove: mortal(remove) })
      job()
      // The real functions must be back before `check`, which stands for the next start and may
      // write itself.
      Object.assign(store, { set })
      Object.assign(changeFile, { add, remove })
      check()
    }
  }

  // There are two writes to interrupt: storing the new list and removing the changes. Dying
  // between them leaves the changes beside a list that already contains them, so making them again
  // must yield the same [2, 3].
  it('is neither lost nor doubled when the process dies while it is moved into the list', () => {
    vi.spyOn(console, 'error').mockReturnValue()
    change(entry(2, 'new'), pending(3), deletion(1))
    change(entry(3))
    const expected = [entry(2, 'new'), entry(3)]
    atEachKill(
      () => start().storeChanges(),
      () => {
        expect(read('user-a')).toEqual(expected)
        start().storeChanges()
        // Decrypting the stored value directly shows that the changes are in the list itself, not
        // merely merged in while reading.
        expect([read('user-a'), decrypted(stored())]).toEqual([expected, expected])
      },
    )
    expect(readFileSync(pendingFile(), 'utf8')).toBe('')
  })

  // Replacing the list takes three writes: changes that lead to the new list, the list, and the
  // removal of the changes. Without the first, dying after the second would apply the old changes
  // to the new list, reviving entry 3 and the old text of entry 4.
  it('revives nothing when the process dies while the whole list is replaced', () => {
    vi.spyOn(console, 'error').mockReturnValue()
    change(entry(3), entry(4))
    atEachKill(
      () => write('user-a', entry(1), entry(4, 'new')),
      () => {
        const texts = read('user-a').map(({ text }) => text)
        // The old state, the new one, or the new one without the old list's deletions.
        expect([
          ['text 1', 'text 2', 'text 3', 'text 4'],
          ['text 1', 'text 2', 'new'],
          ['text 1', 'new'],
        ]).toContainEqual(texts)
      },
    )
    expect(read('user-a')).toEqual([entry(1), entry(4, 'new')])
  })

  it('is read past a line that was cut off, and past the form of earlier versions', () => {
    const earlier = { 'user-a': encrypted(pending(3), pending(2)), 'user-b': encrypted(pending(6)) }
    writeFileSync(pendingFile(), JSON.stringify(earlier, null, 2))
    // Its dictation has ended since: entry 2 is finished.
    expect(read('user-a')).toEqual([entry(1), entry(2), pending(3)])
    // The earlier form has no final line break, so the fragment starts with one. The change added
    // next must not be lost by running into the fragment.
    appendFileSync(pendingFile(), '\n{"user-a":"AbC')
    change(entry(4))
    expect(read('user-a')).toEqual([entry(1), entry(2), pending(3), entry(4)])
    start().storeChanges()
    expect(['user-a', 'user-b'].map(read)).toEqual([
      [entry(1), entry(2), pending(3), entry(4)],
      [entry(5), pending(6)],
    ])
  })
})

// The rows cover a dot, which would address a nested key, surrounding spaces, an id that is blank
// or not a string, a name with a special meaning in JavaScript, and the limit of 128 characters.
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

  // Each change of key sets the previous key's list aside. Writing twice under `k2:` sets aside
  // nothing new, as the first of those lists is still readable. Going back to a key restores only
  // the list written under it, and the others stay set aside.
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
    // Taken before the merge, so that it still contains the set-aside list. The last expectation
    // shows that this list counts as the account's own and is not kept as another's.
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
    // Without a key no empty list can be stored, so clearing returns false but still deletes the
    // account's value.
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
  // An account without a list could claim this shared history, so its own is unknown too. The
  // signed-out account can never claim it and stays unlocked.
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
    // An account with its own list must not take the shared one, even though it reads first.
    write('user-own', entry(9))
    expect([read('anon'), read('user-own')]).toEqual([[], [entry(9)]])
    expect([read('user-a'), read('user-b'), read('user-a')]).toEqual([legacy, [], legacy])
    expect(allAccountsHistory(store.readAll())).toEqual({
      transcriptionHistoryByAccount: { 'user-own': expect.any(String), 'user-a': expect.any(String) },
    })
  })

  // A claim that cannot decrypt the shared list must leave it in place; otherwise the first read
  // without the right key would lose it.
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
  // Plain strings are enough here, because these functions select keys and never decrypt a value.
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
