/*
 * Exercises the outbox against a Map that stands in for browser storage, with times passed in so
 * that no test depends on the clock. The tests share this Map and it is emptied before each one.
 * They cover which request survives per session, removal after sending, expiry, unreadable
 * contents and the decision to give up on a rejected request.
 */
import { beforeEach, expect, it } from 'vitest'
import {
  LIVE_USAGE_CANCEL_PATH as CANCEL,
  enqueueLiveUsageEvent,
  LIVE_USAGE_OUTBOX_KEY as KEY,
  LIVE_USAGE_OUTBOX_MAX_AGE_MS,
  listPendingLiveUsageEvents,
  removePendingLiveUsageEvent,
  shouldDiscardRejectedLiveUsageEvent,
} from './liveUsageOutbox'

const FINISH = '/usage/live-session/finish'
const entries = new Map<string, string>()
/**
 * Returns null for an unknown key, as real storage does, because the outbox relies on that to
 * start empty.
 */
const storage = {
  getItem: (key: string) => entries.get(key) ?? null,
  setItem: (key: string, value: string) => void entries.set(key, value),
}
beforeEach(() => entries.clear())

const enqueue = (path: string, now: number, liveSessionId = 'one') =>
  enqueueLiveUsageEvent(storage, { path, body: { liveSessionId } }, now)
const listed = (now = 2000) => listPendingLiveUsageEvents(storage, now).map(({ path, createdAt }) => [path, createdAt])

it('keeps the newest request per session, but never replaces a cancel with a finish', () => {
  enqueue(FINISH, 1000)
  // The padded id is trimmed to "one", so the cancel replaces the finish instead of being stored
  // beside it.
  enqueue(CANCEL, 1001, ' one ')
  expect(enqueue(FINISH, 1002)).toMatchObject({ path: CANCEL, createdAt: 1001, body: { liveSessionId: 'one' } })
  // Stored last but dated earliest, which shows that the list is sorted by time and not by
  // insertion.
  enqueue(FINISH, 900, 'two')
  expect(listed()).toEqual([
    [FINISH, 900],
    [CANCEL, 1001],
  ])
})

it('removes only the event that was sent', () => {
  const sent = enqueue(FINISH, 1000)
  // Same session and path as the first, so only `createdAt` tells them apart.
  const newer = enqueue(FINISH, 1001)
  if (!sent || !newer) throw new Error('Nothing was stored')
  removePendingLiveUsageEvent(storage, sent)
  expect(listed()).toEqual([[FINISH, 1001]])
  removePendingLiveUsageEvent(storage, newer)
  expect(listed()).toEqual([])
})

it('drops events that are corrupt or older than a week', () => {
  const event = { path: FINISH, body: { liveSessionId: 'old' }, createdAt: 0 }
  // One is no event, one is filed under a key that differs from its session id, and one has no
  // numeric date.
  const damaged = {
    none: null,
    other: event,
    undated: { ...event, body: { liveSessionId: 'undated' }, createdAt: 'x' },
  }
  entries.set(KEY, JSON.stringify({ old: event, ...damaged }))
  // An age of exactly the limit is still kept; one millisecond more removes the event. Listing
  // also rewrites the storage without the dropped entries.
  expect(listed(LIVE_USAGE_OUTBOX_MAX_AGE_MS)).toEqual([[FINISH, 0]])
  expect(JSON.parse(entries.get(KEY) ?? '')).toEqual({ old: event })
  expect(listed(LIVE_USAGE_OUTBOX_MAX_AGE_MS + 1)).toEqual([])
  expect(entries.get(KEY)).toBe('{}')
})

it.each(['[1]', 'no JSON', 'null'])('starts empty from %s, and works without a storage', (stored) => {
  entries.set(KEY, stored)
  expect(listed()).toEqual([])
  enqueue(FINISH, 1000)
  expect(listed()).toHaveLength(1)
  // The event is returned even though it could not be kept, so the caller can still send it.
  expect(enqueueLiveUsageEvent(undefined, { path: FINISH, body: { liveSessionId: 'one' } })).not.toBeNull()
  expect(listPendingLiveUsageEvents(undefined)).toEqual([])
})

// The event dates from 1000, so a conflict at 61,000 is exactly 60,000 ms old and is retried,
// while one at 61,001 is discarded.
it.each([
  [400, 2000, true],
  [404, 2000, true],
  [409, 61_000, false],
  [409, 61_001, true],
  [500, 70_000, false],
  [undefined, 70_000, false],
])('decides whether to discard after status %s at %i', (status, now, isFinal) => {
  expect(shouldDiscardRejectedLiveUsageEvent({ createdAt: 1000 }, { status }, now)).toBe(isFinal)
})
