/*
 * Checks the boundaries between the day groups across a clock change, with the time zone and the
 * current time fixed.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { groupRecentTranscripts } from './recentTranscripts'

// Each case sets TZ, which must not carry over into other tests.
afterEach(() => vi.unstubAllEnvs())

// The clocks went forward on 29 March, so that day has 23 hours.
it.each([
  ['03-30T00:00:00', 'today'],
  ['03-29T23:59:59', 'yesterday'],
  ['03-29T00:00:00', 'yesterday'],
  ['03-28T23:30:00', 'thisWeek'],
  ['03-24T00:00:00', 'thisWeek'],
  ['03-23T23:59:59', 'older'],
])('on 30 March an entry of %s is in the group %s', (time, key) => {
  vi.stubEnv('TZ', 'Europe/Berlin')
  const entry = { timestamp: Date.parse(`2026-${time}`), text: '' }
  expect(groupRecentTranscripts([entry], new Date('2026-03-30T09:00:00'))).toMatchObject([{ key }])
})
