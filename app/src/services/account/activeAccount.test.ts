/*
 * Checks that a restart opens the right account when window storage and the small file disagree. A
 * plain object plays the file behind a fake desktop bridge, and both it and the page are new for
 * each test. The tests sign in or out through the real modules, put stale values into window
 * storage, then call `restoreActiveAccount` as a starting window would.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../testing/testPages'
import { getProviderMode, setProviderMode } from '../providers'
import { getStorageNamespace, setStorageNamespace } from '../settings/storageNamespace'
import { restoreActiveAccount } from './activeAccount'
import { clearDeviceProfile, readDeviceProfile, saveDeviceProfile } from './deviceProfile'

/** The small file, which is on disk when a call returns. */
let file: Record<string, string | null>
let isWritable: boolean
let page: TestPage

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  file = {}
  isWritable = true
  page = openTestPage({
    desktopAPI: {
      readDurableValues: () => Object.fromEntries(Object.entries(file).filter(([, value]) => value !== null)),
      // A refused write returns false and leaves the file as it was. A null stays in the object as
      // a removed key, which the read above filters out.
      writeDurableValues: (changes: typeof file) => isWritable && Boolean(Object.assign(file, changes)),
    },
  })
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

function signIn(account: string) {
  setStorageNamespace(account)
  saveDeviceProfile(account, { id: account })
}

function signOut() {
  clearDeviceProfile()
  setStorageNamespace(null)
}

it.each<[string, () => void, string, string | undefined]>([
  ['a sign-out', () => {}, 'anon', undefined],
  ['a change of account', () => signIn('bob'), 'user-bob', 'bob'],
])('%s survives a window storage that still names the old account', (_what, then, namespace, profile) => {
  signIn('ada')
  // Taken while ada is signed in and put back after the switch, as if window storage had lost its
  // latest writes.
  const before = ['vudedir-active-namespace', 'vudedir-device-profile'].map((key) => [
    key,
    page.localStorage.getItem(key) ?? '',
  ])
  signOut()
  then()
  for (const [key = '', value = ''] of before) page.localStorage.setItem(key, value)
  restoreActiveAccount()
  expect([getStorageNamespace(), readDeviceProfile()?.userId]).toEqual([namespace, profile])
})

it('a sign-out counts even if the small file could not be written', () => {
  signIn('ada')
  isWritable = false
  signOut()
  isWritable = true
  // The first start finds the file outdated and rewrites it from window storage; the second must
  // not bring ada back from it.
  for (const _start of [1, 2]) {
    restoreActiveAccount()
    expect([getStorageNamespace(), readDeviceProfile()]).toEqual(['anon', null])
  }
})

it('a new service mode survives it too', () => {
  signIn('ada')
  setProviderMode('local')
  page.localStorage.setItem('vudedir-device-provider-mode', 'cloud')
  restoreActiveAccount()
  expect(getProviderMode()).toBe('local')
})

it('takes over the account of an earlier version', () => {
  page.localStorage.setItem('vudedir-active-namespace', 'user-ada')
  restoreActiveAccount()
  // The file was empty, so the first call copied the namespace into it. With window storage
  // cleared, only that copy can supply it.
  page.localStorage.clear()
  restoreActiveAccount()
  expect(getStorageNamespace()).toBe('user-ada')
})
