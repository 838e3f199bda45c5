/*
 * Runs the namespace module in several simulated windows that share one storage, and checks how an
 * account switch travels between them and which namespace a value is read from, moved to or
 * cleared from. `main` is the instance that performs the switches, and `page` is its window. Other
 * windows load their own instance and enter it through `run`, so that its code sees their
 * `window`. Events raised in a window are collected in `raised`, in order.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage, TestPage } from '../../../testing/testPages'

type Module = typeof import('./storageNamespace')

/**
 * Written out here, so that a changed key in the module fails these tests instead of silently
 * losing the signed-in account.
 */
const DEVICE_KEY = 'vudedir-active-namespace'
let page: TestPage
let main: Module

/** Each page gets its own instance of the module. */
async function load(): Promise<Module> {
  // Without the reset, the import would return the cached module, and the windows would share
  // `current`, `announced` and the set of legacy keys already looked up.
  vi.resetModules()
  return import('./storageNamespace')
}

beforeEach(async () => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  page = openTestPage()
  main = await load()
  main.setupStorageNamespace()
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

describe('an account switch', () => {
  it('reaches every window once, and is not repeated for the same account', async () => {
    const other = new TestPage()
    const inOther = await load()
    other.run(inOther.setupStorageNamespace)
    const write = vi.spyOn(other.localStorage, 'setItem')

    main.setStorageNamespace('42')
    main.setStorageNamespace('42')
    // `storage-namespace-leaving` is raised before the switch, and only in the window that
    // performs it. The second call finds the same namespace and returns before raising anything.
    expect(page.raised).toEqual([['storage-namespace-leaving'], ['storage-namespace-changed', 'user-42']])
    expect(other.raised).toEqual([['storage-namespace-changed', 'user-42']])
    expect(other.run(inOther.getStorageNamespace)).toBe('user-42')

    main.setStorageNamespace(null)
    expect(other.raised.at(-1)).toEqual(['storage-namespace-changed', 'anon'])
    // A window that follows a switch only reads the device key. Writing it back could undo a newer
    // switch.
    expect(write).not.toHaveBeenCalled()
  })

  it('is still announced in a window that read a setting before the message arrived', async () => {
    const other = new TestPage()
    const inOther = await load()
    const readFirst = () => inOther.storageGetItem('whisper_language')
    // Registered before the module's own storage listener, so it runs first and already moves
    // `current` to `user-a`. The module still announces the switch because it compares with
    // `announced`, which is `anon` until then.
    other.addEventListener('storage', readFirst)
    other.run(inOther.setupStorageNamespace)
    main.setStorageNamespace('a')
    expect(other.raised).toEqual([['storage-namespace-changed', 'user-a']])
  })

  it('follows the stored key and ignores the content of late messages', async () => {
    const late = new TestPage()
    late.localStorage.setItem(DEVICE_KEY, 'user-a')
    // The message names `anon`, but the key says `user-a`. The handler reads the key, finds that
    // account already announced and raises nothing more.
    late.run(() => new BroadcastChannel('vudedir-namespace-channel').postMessage({ namespace: 'anon', timestamp: 1 }))
    expect(main.getStorageNamespace()).toBe('user-a')
    expect(page.raised).toEqual([['storage-namespace-changed', 'user-a']])

    // A missing device key means signed out. The main window follows without writing `anon` into
    // the storage.
    late.localStorage.removeItem(DEVICE_KEY)
    expect(page.raised.at(-1)).toEqual(['storage-namespace-changed', 'anon'])
    expect(page.localStorage.getItem(DEVICE_KEY)).toBeNull()
  })

  it('still reaches the other windows without a channel, and this one when the key cannot be written', async () => {
    // Constructing the channel now throws in the second window, which setup catches. The storage
    // event for the device key is then its sole notice of the switch.
    vi.stubGlobal('BroadcastChannel', undefined)
    const other = new TestPage()
    const inOther = await load()
    other.run(inOther.setupStorageNamespace)
    main.setStorageNamespace('a')
    expect(other.raised).toEqual([['storage-namespace-changed', 'user-a']])

    vi.spyOn(page.localStorage, 'setItem').mockImplementation(() => {
      throw new Error('full')
    })
    main.setStorageNamespace('b')
    // The event carries `user-b` because the switch goes on after the failed write. The next read
    // takes the namespace from the stored key again, which is still `user-a`.
    expect(page.raised.at(-1)).toEqual(['storage-namespace-changed', 'user-b'])
    expect(main.getStorageNamespace()).toBe('user-a')
  })
})

describe('a setting', () => {
  it('moves from the signed-out user to the first account that reads it', () => {
    main.storageSetItem('whisper_language', 'de')
    main.setStorageNamespace('a')
    // This read moves the value from `anon::` to `user-a::` and deletes the signed-out copy, so
    // account `b` finds nothing.
    expect(main.storageGetItem('whisper_language')).toBe('de')
    main.setStorageNamespace('b')
    expect(main.storageGetItem('whisper_language')).toBeNull()
    main.setStorageNamespace('a')
    expect(main.storageGetItem('whisper_language')).toBe('de')
  })

  it('is migrated from its legacy key, once per window', () => {
    page.localStorage.setItem('prompts', 'old')
    expect(main.storageGetItem('prompts')).toBe('old')
    expect(page.localStorage.getItem('prompts')).toBeNull()
    expect(page.localStorage.getItem('anon::prompts')).toBe('old')

    // A lookup that finds nothing also counts, so the unprefixed value written next is never
    // picked up by this instance.
    expect(main.storageGetItem('language')).toBeNull()
    page.localStorage.setItem('language', 'too late')
    expect(main.storageGetItem('language')).toBeNull()
  })

  it('is removed by undefined, but stores null', () => {
    main.storageSetJSON('a', null)
    expect(main.storageGetJSON('a', 'fallback')).toBeNull()
    // `JSON.stringify(undefined)` gives undefined, which removes the key, whereas null above is
    // stored as the text `null`.
    main.storageSetJSON('a')
    expect(main.storageGetJSON('a', 'fallback')).toBe('fallback')
  })

  it('reads as its fallback when it is corrupt', () => {
    main.storageSetItem('setting', '{')
    main.storageSetItem('memory', '{')
    expect(main.storageGetJSON('setting', 1)).toBe(1)
    expect(main.storageGetOwnJSON('memory', 2)).toBe(2)
    expect(page.localStorage.getItem('anon::setting')).toBeNull()
    expect(page.localStorage.getItem('anon::memory')).toBe('{')
  })
})

it("clears only one account's keys", () => {
  // `user-ab::x` guards the separator: matching on `user-a` alone would delete that account's
  // values too.
  const kept = { [DEVICE_KEY]: 'user-a', 'user-ab::x': '1', 'anon::x': '2', x: '3' }
  for (const [key, value] of Object.entries({ ...kept, 'user-a::x': '4', 'user-a::y': '5' })) {
    page.localStorage.setItem(key, value)
  }
  // Without an argument it clears the active account, read from the device key that the loop has
  // just stored.
  main.storageClearNamespace()
  const { length, key } = page.localStorage
  expect(Array.from({ length }, (_, index) => key(index)).sort()).toEqual(Object.keys(kept).sort())
})
