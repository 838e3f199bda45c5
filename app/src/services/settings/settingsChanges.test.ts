/*
 * Checks that a subscription reports changes of content, whatever their source, and that a getter
 * which saves while reading settles down.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openTestPage, TestPage } from '../../../testing/testPages'
import { getPrompts } from './gptSettings'
import { setting } from './setting'
import { subscribeToSetting } from './settingsChanges'
import { setStorageNamespace } from './storageNamespace'

const terms = setting<string[]>({
  key: 'terms',
  scope: 'account',
  stored: 'json',
  fallback: [],
  read: (stored) => (Array.isArray(stored) ? stored : undefined),
})

afterEach(() => void vi.unstubAllGlobals())

it('reports each new value once: saved here, saved in another window, or after an account switch', async () => {
  openTestPage()
  setStorageNamespace('anna')
  const seen: string[][] = []
  const stop = terms.subscribe((value) => seen.push(value))

  terms.save(['here'])
  // A save is announced in a microtask, so the listener has run only after this await.
  await Promise.resolve()
  terms.save(['here'])
  await Promise.resolve()
  new TestPage().localStorage.setItem('user-anna::terms', '["there"]')
  // Nothing is stored for this account, so the fallback `[]` is reported.
  setStorageNamespace('ben')
  stop()
  terms.save(['unheard'])
  await Promise.resolve()

  expect(seen).toEqual([['here'], ['there'], []])
})

it('does not loop when the getter itself writes', async () => {
  openTestPage()
  const read = vi.fn(getPrompts)
  const stop = subscribeToSetting(read, () => {})
  await new Promise((resolve) => setImmediate(resolve))
  stop()
  // One read when subscribing and one for the announcement which that read's own write caused. The
  // second read changes nothing, so the chain ends.
  expect(read).toHaveBeenCalledTimes(2)
})
