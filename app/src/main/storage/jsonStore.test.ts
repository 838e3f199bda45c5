/*
 * Tests the JSON settings store on real files in a temporary folder, mostly by writing through one
 * store and reading through another opened on the same file. File system functions keep their real
 * behaviour unless a test makes `readFileSync` fail. The cases cover nested keys and types first,
 * then damaged, locked, leftover and unwritable files, where the main rule is that no stored data
 * is lost.
 */
import { spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { createError } from '../../shared/errors'
import { createJsonStore } from './jsonStore'

// Wraps the module's functions in spies that still call the real ones, so that single reads can be
// made to fail inside the store as well.
vi.mock('node:fs', { spy: true })

describe('a JSON store', () => {
  let folder: string
  let file: string
  const open = () => createJsonStore(() => file)

  beforeEach(() => {
    folder = mkdtempSync(path.join(os.tmpdir(), 'json-store-'))
    // The `data` folder does not exist yet; the first write has to create it.
    file = path.join(folder, 'data', 'settings.json')
  })
  afterEach(() => {
    vi.restoreAllMocks()
    // A test may leave a permanently failing read behind. The reset brings back the real function
    // for the next test.
    vi.mocked(readFileSync).mockReset()
    rmSync(folder, { recursive: true })
  })

  it('writes every change before returning, and leaves no temporary file', () => {
    const store = open()
    store.set('recordHotkey', 'Control+Space')
    store.set('localMode.networkLockEnabled', true)
    store.set('localMode.since', 5)
    expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({
      recordHotkey: 'Control+Space',
      localMode: { networkLockEnabled: true, since: 5 },
    })
    store.delete('localMode.since')
    expect(open().readAll()).toEqual({ recordHotkey: 'Control+Space', localMode: { networkLockEnabled: true } })
    expect(readdirSync(path.dirname(file))).toEqual(['settings.json'])
  })

  // Without protection, setting `__proto__.polluted` would write to the prototype that all objects
  // share, and the empty object below would then have the property.
  it.each(['__proto__', 'constructor', 'history.__proto__', '__proto__.polluted'])(
    'treats %s as an ordinary key',
    (key) => {
      expect(open().has(key)).toBe(false)
      open().set(key, 'value')
      expect(open().get(key)).toBe('value')
      expect({}).not.toHaveProperty('polluted')
    },
  )

  it('returns the fallback for a missing value or one of another type', () => {
    const store = open()
    store.set('count', 3)
    store.set('list', [1])
    expect(store.get('absent', true)).toBe(true)
    expect(store.get('count', 'text')).toBe('text')
    // An array does not count as an object here, so the fallback is returned.
    expect(store.get('list', {})).toEqual({})
    expect(store.get('count', 0)).toBe(3)
    expect(store.get('absent')).toBeUndefined()
  })

  it('does not share objects with the caller', () => {
    const store = open()
    const list = ['a']
    store.set('list', list)
    list.push('b')
    store.get('list', ['']).push('c')
    expect(store.get('list')).toEqual(['a'])
  })

  // One file is cut off in the middle of a string; the other is valid JSON but not an object.
  it.each(['{"recordHotkey": "Cont', '[]'])('moves a damaged file (%s) aside before writing', (damaged) => {
    open().set('any', 1)
    writeFileSync(file, damaged)
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    const store = open()
    expect(store.get('recordHotkey', 'none')).toBe('none')
    expect(logged).toHaveBeenCalledOnce()
    // Reading alone leaves the damaged file where it is. It is moved only when a write would
    // otherwise replace it.
    expect(readFileSync(file, 'utf8')).toBe(damaged)
    store.set('recordHotkey', 'Control+Space')
    const kept = readdirSync(path.dirname(file)).filter((name) => name.includes('damaged'))
    expect(kept.map((name) => readFileSync(path.join(path.dirname(file), name), 'utf8'))).toEqual([damaged])
    expect(open().get('recordHotkey')).toBe('Control+Space')
  })

  const locked = () => {
    throw createError('EBUSY')
  }

  it('waits for a file that is briefly locked on Windows, and blocks no other system', () => {
    vi.spyOn(console, 'error').mockReturnValue()
    open().set('key', 'kept')
    // Fails only once, so the value can be returned only if the store reads again.
    vi.mocked(readFileSync).mockImplementationOnce(locked)
    runOn('win32')
    expect(open().get('key')).toBe('kept')

    runOn('darwin')
    // The calls so far are cleared, so that the count below shows a single attempt without a
    // retry.
    vi.mocked(readFileSync).mockClear().mockImplementation(locked)
    expect(() => open().get('key')).toThrow('EBUSY')
    expect(readFileSync).toHaveBeenCalledOnce()
  })

  it('refuses reads and writes while the file is unreadable, and loses no data', () => {
    vi.spyOn(console, 'error').mockReturnValue()
    open().set('history', 'kept')
    vi.mocked(readFileSync).mockImplementation(locked)
    const store = open()
    expect(() => store.get('history', '')).toThrow('EBUSY')
    // A write that took the unreadable file for an empty one would replace it and lose `history`.
    expect(() => store.set('key', 'new')).toThrow('EBUSY')
    expect(() => store.replaceAll({})).toThrow('EBUSY')

    vi.mocked(readFileSync).mockReset()
    // The same store must recover by itself once the file can be read.
    store.set('key', 'new')
    expect(open().readAll()).toEqual({ history: 'kept', key: 'new' })
    expect(readdirSync(path.dirname(file))).toEqual(['settings.json'])
  })

  it('removes only its own leftover temporary files', () => {
    open().set('key', 'kept')
    // `spawnSync` returns after the process has ended, so this id belongs to no running process.
    // The parent's id below does, and its temporary file may still be in use.
    const ended = spawnSync(process.execPath, ['--version']).pid
    const others = [`other.json.${ended}.tmp`, `settings.json.${process.ppid}.tmp`, 'settings.json.notes.tmp']
    for (const name of [`settings.json.${ended}.tmp`, ...others]) writeFileSync(path.join(folder, 'data', name), '{')
    expect(open().get('key')).toBe('kept')
    expect(readdirSync(path.dirname(file)).sort()).toEqual(['settings.json', ...others].sort())
  })

  it('keeps the old value when it cannot write', () => {
    const store = open()
    store.set('key', 'old')
    rmSync(path.dirname(file), { recursive: true })
    writeFileSync(path.dirname(file), 'a file where the folder was')
    expect(() => store.set('key', 'new')).toThrow()
    // The file is gone, so the value comes from memory, where the failed write must not have left
    // `new`.
    expect(store.get('key')).toBe('old')
  })
})
