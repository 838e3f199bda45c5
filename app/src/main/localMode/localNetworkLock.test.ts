/*
 * Drives the lock through a fake session: each launch loads a fresh copy of the module, installs
 * it, and returns its functions along with `passes`, which feeds an address to the registered
 * listener. The stored settings live in a map outside the module, so they outlast a launch just as
 * a file would.
 */
import type { OnBeforeRequestListenerDetails, Session } from 'electron'
import { beforeEach, expect, it, vi } from 'vitest'

const stored = vi.hoisted(() => new Map<string, unknown>())
vi.mock('../storage/jsonStore', () => ({ createJsonStore: () => stored }))

/** A new launch of the application. */
async function launch() {
  vi.resetModules()
  const lock = await import('./localNetworkLock')
  const onBeforeRequest = vi.fn()
  lock.installLocalNetworkLock({ webRequest: { onBeforeRequest } } as unknown as Session)
  function passes(url: string): boolean {
    const respond = vi.fn()
    // Takes the listener registered last and reads its answer from the callback, where `cancel`
    // means blocked.
    onBeforeRequest.mock.lastCall?.[0]({ url, resourceType: 'xhr' } as OnBeforeRequestListenerDetails, respond)
    return !respond.mock.lastCall?.[0].cancel
  }
  return { ...lock, passes }
}

beforeEach(() => {
  vi.restoreAllMocks()
  stored.clear()
})

it('blocks only while it is on, and keeps the last 20 blocks without their queries', async () => {
  const lock = await launch()
  expect(lock.passes('https://cloud.example/')).toBe(true)
  lock.setLocalNetworkLockEnabled(true)
  expect(lock.passes('http://localhost:3000/')).toBe(true)
  // Two more than the list holds: `/1` and `/2` drop out, the newest comes first, and the counter
  // still reaches 22.
  for (let count = 1; count <= 22; count++)
    expect(lock.passes(`https://cloud.example/${count}?token=secret`)).toBe(false)

  const { blocked, recent } = lock.getLocalNetworkLockStats()
  expect([blocked, recent.length]).toEqual([22, 20])
  expect(recent[0]).toEqual({ host: 'cloud.example', path: '/22', resourceType: 'xhr', at: expect.any(Number) })
})

it('is on from the start of the next launch, and stays on when the settings are cleared', async () => {
  ;(await launch()).setLocalNetworkLockEnabled(true)
  const next = await launch()
  // Too late to matter, because installing the lock has already read the flag.
  stored.clear()
  expect(next.passes('https://cloud.example/')).toBe(false)
})

it('blocks requests even when the setting cannot be saved', async () => {
  const lock = await launch()
  vi.spyOn(stored, 'set').mockImplementation(() => {
    throw new Error('disk full')
  })
  lock.setLocalNetworkLockEnabled(true)
  expect(lock.passes('https://cloud.example/')).toBe(false)
})
