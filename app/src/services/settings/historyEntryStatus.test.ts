/*
 * Checks the status rules as a table: the fields of each row are laid over a finished-looking base
 * entry, normalised against a fixed clock, and compared with the changes that the row expects. An
 * empty set of changes also demands that the very same object comes back.
 */
import { expect, it } from 'vitest'
import type { HistoryEntry } from '../../shared/historyEntry'
import { normalizeHistoryEntryStatus } from './historyEntryStatus'

const now = 2_000_000_000_000
/**
 * The age limit is 600,000 ms and the comparison is strict: minutes(10) is exactly at the limit
 * and still counts as running, while one millisecond earlier is stale.
 */
const minutes = (count: number) => now - count * 60_000
const interrupted = { status: 'failed', error: 'INTERRUPTED' }
const cancelled = { status: 'cancelled', error: 'CANCELLED' }

it.each<[of: string, fields: object, changes: object]>([
  ['a run interrupted by a quit', { status: 'pending', timestamp: minutes(10) - 1 }, interrupted],
  ['a recent run', { status: 'pending', timestamp: minutes(10) }, {}],
  ['an old entry under regeneration', { status: 'regenerating', timestamp: minutes(30), updatedAt: minutes(1) }, {}],
  [
    'an interrupted regeneration',
    { status: 'regenerating', timestamp: minutes(1), updatedAt: minutes(30) },
    interrupted,
  ],
  ['a cancellation in American spelling', { status: ' Canceled ' }, cancelled],
  ['a cancellation reported as a failure', { status: 'failed', error: 'deepgram-live-cancelled' }, cancelled],
  ['a cancellation', cancelled, {}],
  ['a failure', { status: 'failed', error: 'provider-timeout' }, {}],
  ['a completed entry with an old error', { status: 'completed', error: 'CANCELLED' }, {}],
  ['an entry without status', {}, {}],
])('%s', (_of, fields, changes) => {
  // Rows without a timestamp get 42, an age far over the limit, which must not matter unless a run
  // is in flight.
  const entry = { timestamp: 42, text: 'said', ...fields } as HistoryEntry
  const normalized = normalizeHistoryEntryStatus(entry, now)
  expect(normalized).toEqual({ ...entry, ...changes })
  expect(normalized === entry).toBe(Object.keys(changes).length === 0)
})
