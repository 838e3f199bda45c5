/*
 * Runs the cloud usage store against a mocked backend call and fake timers, and counts the
 * requests that it makes. Each test opens a fresh page and reloads the modules, so the store held
 * in module state does not leak from one test to the next. Time is advanced by hand to cross the
 * one-minute pause and the five-minute freshness limit, while window events stand for new usage,
 * focus and account changes.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../testing/testPages'
import { raise } from '../windowEvents'

/**
 * `vi.mock` is moved above the imports, so the mock function must be created in a hoisted block to
 * exist by then.
 */
const { getDailyUsageSummary } = vi.hoisted(() => ({ getDailyUsageSummary: vi.fn() }))
vi.mock('../account/supabaseUsageStats', () => ({ getDailyUsageSummary }))

const MINUTE = 60_000
const rows = [{ usage_day: '2026-10-18', minutes_today: 3 }]

let page: TestPage

/** Starts the window, with a page showing Ada's usage. */
async function showUsage() {
  // Both modules are imported after the reset, so that they share one new instance of the
  // namespace module.
  vi.resetModules()
  const { setStorageNamespace } = await import('../settings/storageNamespace')
  const { cloudUsageStoreFor } = await import('./cloudUsageStore')
  // The namespace must be set first, because `cloudUsageStoreFor` returns the empty store for an
  // account that is not active.
  setStorageNamespace('ada')
  const store = cloudUsageStoreFor('ada')
  const leave = store.subscribe(() => {})
  // Advancing by 0 ms lets the first request settle before the test goes on.
  await vi.advanceTimersByTimeAsync(0)
  return { store, leave, cloudUsageStoreFor, setStorageNamespace }
}

const requests = () => getDailyUsageSummary.mock.calls.length

beforeEach(() => {
  page = openTestPage({})
  vi.useFakeTimers()
  getDailyUsageSummary.mockReset().mockResolvedValue({ summary: rows, error: null })
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// The first request starts at 0 s and usage arrives at 3, 6 and 9 s. At 59.999 s there is still
// one request; the timer fires at 60 s and makes the second, and nothing follows in the next
// minutes. Setting the clock back must not prolong the pause.
it.each([0, 30])('makes one request for a burst of usage after a minute, with the clock %i days back', async (days) => {
  await showUsage()
  vi.setSystemTime(Date.now() - days * 24 * 60 * MINUTE)
  for (const _ of [1, 2, 3]) {
    await vi.advanceTimersByTimeAsync(3000)
    raise('usage-stats-updated')
  }
  await vi.advanceTimersByTimeAsync(MINUTE - 9001)
  expect(requests()).toBe(1)
  await vi.advanceTimersByTimeAsync(10 * MINUTE)
  expect(requests()).toBe(2)
})

it('refetches on focus only for stale rows, and never without subscribers', async () => {
  const { leave } = await showUsage()
  const focusAfter = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time)
    window.dispatchEvent(new Event('focus'))
    return requests()
  }
  // At 2 minutes the rows are younger than the limit of 5; at 6 minutes they are stale.
  expect([await focusAfter(2 * MINUTE), await focusAfter(4 * MINUTE)]).toEqual([1, 2])
  raise('cloud-usage-refresh')
  leave()
  expect(await focusAfter(10 * MINUTE)).toBe(2)
})

// An age of -1 minute puts the fetch time in the future, which makes the cache unusable. The
// snapshot is the same in all cases because the cache and the backend hold the same rows.
it.each([
  ['fresh', { userId: 'ada', age: MINUTE }, 0],
  ['stale', { userId: 'ada', age: 6 * MINUTE }, 1],
  ['from the future', { userId: 'ada', age: -MINUTE }, 1],
  ["somebody else's", { userId: 'grace', age: MINUTE }, 1],
])('fetches after a restart unless the cache is usable: %s', async (_name, { userId, age }, expected) => {
  const cache = { userId, summary: rows, fetchedAt: Date.now() - age }
  page.localStorage.setItem('user-ada::cloud-usage-summary-v1', JSON.stringify(cache))
  const { store } = await showUsage()
  expect(requests()).toBe(expected)
  expect(store.getSnapshot()).toEqual({ cloudSummary: rows, hasSummary: true, error: null })
})

it('drops a response that arrives after a sign-out, and fetches immediately on the next sign-in', async () => {
  let answer = (_answer: unknown) => {}
  // Holds the first response back until `answer` is called, so that the sign-out falls in the
  // middle of the request.
  getDailyUsageSummary.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const { store, cloudUsageStoreFor, setStorageNamespace } = await showUsage()
  // Joins the request that subscribing started, so it adds none to the count.
  const refresh = store.refresh()
  setStorageNamespace(null)
  answer({ summary: rows, error: null })
  expect(await refresh).toBeNull()
  // Cache writes go to the namespace that is active at that moment, so a late write would have
  // landed under the signed-out one.
  expect(page.localStorage.getItem('anon::cloud-usage-summary-v1')).toBeNull()
  expect(await cloudUsageStoreFor('ada').refresh()).toBeNull()

  setStorageNamespace('ada')
  expect(store.getSnapshot().hasSummary).toBe(false)
  cloudUsageStoreFor('ada').subscribe(() => {})
  // No time has passed since the first request, so the second one shows that the sign-out lifted
  // the pause.
  expect(requests()).toBe(2)
})
