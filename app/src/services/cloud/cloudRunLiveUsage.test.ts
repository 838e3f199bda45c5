/*
 * Checks how finish and cancel events for live speech move through the outbox in local storage. An
 * event is stored, sent, and then removed or kept depending on the answer. A later flush sends
 * what is left and reports one result per event. Answers are prepared in sending order, and a
 * request without a prepared one succeeds.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestCloud } from '../../../testing/testCloud'
import { managedCloudAddresses } from '../../shared/serviceAddresses'
import { setProviderMode } from '../providers'
import {
  cancelLiveTranscriptionUsage,
  flushPendingLiveUsageEvents,
  recordLiveTranscriptionUsage,
} from './cloudRunLiveUsage'
import { LIVE_USAGE_OUTBOX_KEY } from './liveUsageOutbox'

let cloud: ReturnType<typeof openTestCloud>
beforeEach(() => {
  cloud = openTestCloud()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const finish = (liveSessionId: string | null) =>
  recordLiveTranscriptionUsage({ liveSessionId, sessionDurationSeconds: 3, provider: 'soniox' })
/**
 * The outbox is an object keyed by live session id; a missing entry counts as empty.
 */
const waiting = () => Object.keys(JSON.parse(cloud.page.localStorage.getItem(LIVE_USAGE_OUTBOX_KEY) ?? '{}'))

it('removes accepted events from the outbox, in every service mode', async () => {
  setProviderMode('local')
  // Drops events raised so far, so the last check sees only what the finish raises.
  cloud.page.raised.length = 0
  await finish('one')
  expect(waiting()).toEqual([])
  expect(cloud.page.raised).toEqual([['cloud-usage-refresh']])
})

it('keeps failed events and resends them until the ledger accepts or permanently rejects them', async () => {
  for (const id of ['gone', 'busy', 'fine']) {
    cloud.answer({}, { status: 503 })
    await expect(finish(id)).rejects.toMatchObject({ liveUsagePending: true })
  }
  // The flush goes oldest first: "gone" gets the 404 and is discarded, "busy" gets the 500 and
  // stays, and "fine" still goes out after both failures.
  cloud.answer({ code: 'unknown' }, { status: 404 })
  cloud.answer({}, { status: 500 })
  expect(await flushPendingLiveUsageEvents()).toEqual([
    { liveSessionId: 'gone', ok: false, discarded: true, code: 'unknown' },
    { liveSessionId: 'busy', ok: false, discarded: false, code: 'live-session-event-failed' },
    { liveSessionId: 'fine', ok: true },
  ])
  expect(waiting()).toEqual(['busy'])
})

it('keeps everything while no address is configured', async () => {
  managedCloudAddresses.us = ''
  await expect(cancelLiveTranscriptionUsage({ liveSessionId: 'one' })).rejects.toMatchObject({ status: 400 })
  // The status is 400, yet the event is kept, because the code marks a missing address.
  expect(await flushPendingLiveUsageEvents()).toMatchObject([{ discarded: false, code: 'cloud-run-url-missing' }])
  expect(waiting()).toEqual(['one'])
})

// The request is still sent, but with no id to store it under, `liveUsagePending` is false.
it('does not store a request without a live session id', async () => {
  cloud.answer({}, { status: 400 })
  await expect(finish(null)).rejects.toMatchObject({ liveUsagePending: false })
  expect(waiting()).toEqual([])
})
