import { spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createError } from '../../shared/errors'
import { createJsonStore } from './jsonStore'

vi.mock('node:fs', { spy: true })

describe('a JSON store', () => {
  let folder: string
  let file: string
  const open = () => createJsonStore(() => file)

  beforeEach(() => {
    folder = mkdtempSync(path.join(os.tmpdir(), 'json-store-'))
    file = path.join(folder, 'data', 'settings.json')
  })
  afterEach(() => {
    vi.restoreAllMocks()
    vi.mocked(readFileSync).mockReset()
    rmSync(folder, { recursive: true })
  })

  it('has every change on disk when the call returns, and leaves nothing beside the file', () => {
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

  it.each(['__proto__', 'constructor', 'history.__proto__', '__proto__.polluted'])(
    'takes %s as an ordinary name',
    (key) => {
      expect(open().has(key)).toBe(false)
      open().set(key, 'value')
      expect(open().get(key)).toBe('value')
      expect({}).not.toHaveProperty('polluted')
    },
  )

  it('answers the fallback for a value that is absent or of another kind', () => {
    const store = open()
    store.set('count', 3)
    store.set('list', [1])
    expect(store.get('absent', true)).toBe(true)
    expect(store.get('count', 'text')).toBe('text')
    expect(store.get('list', {})).toEqual({})
    expect(store.get('count', 0)).toBe(3)
    expect(store.get('absent')).toBeUndefined()
  })

  it('keeps its values apart from what the caller holds', () => {
    const store = open()
    const list = ['a']
    store.set('list', list)
    list.push('b')
    store.get('list', ['']).push('c')
    expect(store.get('list')).toEqual(['a'])
  })

  it.each(['{"recordHotkey": "Cont', '[]'])('keeps a damaged file (%s) aside when it writes', (damaged) => {
    open().set('any', 1)
    writeFileSync(file, damaged)
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    const store = open()
    expect(store.get('recordHotkey', 'none')).toBe('none')
    expect(logged).toHaveBeenCalledOnce()
    expect(readFileSync(file, 'utf8')).toBe(damaged)
    store.set('recordHotkey', 'Control+Space')
    const kept = readdirSync(path.dirname(file)).filter((name) => name.includes('damaged'))
    expect(kept.map((name) => readFileSync(path.join(path.dirname(file), name), 'utf8'))).toEqual([damaged])
    expect(open().get('recordHotkey')).toBe('Control+Space')
  })

  const locked = () => {
    throw createError('EBUSY')
  }

  it('waits for a file that is locked for a moment', () => {
    open().set('key', 'kept')
    vi.mocked(readFileSync).mockImplementationOnce(locked)
    expect(open().get('key')).toBe('kept')
  })

  it('neither answers nor writes until the file can be read, and then has lost nothing', () => {
    vi.spyOn(console, 'error').mockReturnValue()
    open().set('history', 'kept')
    vi.mocked(readFileSync).mockImplementation(locked)
    const store = open()
    expect(() => store.get('history', '')).toThrow('EBUSY')
    expect(() => store.set('key', 'new')).toThrow('EBUSY')
    expect(() => store.replaceAll({})).toThrow('EBUSY')

    vi.mocked(readFileSync).mockReset()
    store.set('key', 'new')
    expect(open().readAll()).toEqual({ history: 'kept', key: 'new' })
    expect(readdirSync(path.dirname(file))).toEqual(['settings.json'])
  })

  it('removes the temporary files that its own crashed writes left, and no others', () => {
    open().set('key', 'kept')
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
    expect(store.get('key')).toBe('old')
  })
})
