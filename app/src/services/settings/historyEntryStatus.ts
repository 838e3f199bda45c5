/** The status rules that every reader and writer of the history applies. */
import type { HistoryEntry } from '../../shared/historyEntry'

const STALE_IN_FLIGHT_MS = 600_000
export const INTERRUPTED_ERROR = 'INTERRUPTED'
export const CANCELLED_ERROR = 'CANCELLED'

const CANCELLED_ERROR_PATTERN = /cancell?ed/i

export const isInFlightHistoryEntry = ({ status }: HistoryEntry): boolean =>
  status === 'pending' || status === 'regenerating'

/** No run takes this long, so the application must have quit during it. */
const isStaleInFlightHistoryEntry = (entry: HistoryEntry, now = Date.now()): boolean =>
  isInFlightHistoryEntry(entry) && now - (Number(entry.updatedAt || entry.timestamp) || 0) > STALE_IN_FLIGHT_MS

/** Earlier versions and the speech services spell a cancellation in several ways. */
function isCancelledHistoryEntry(entry: unknown): boolean {
  if (typeof entry !== 'object' || entry === null) return false
  const { status, error } = entry as { status?: unknown; error?: unknown }
  if (status === 'failed') return typeof error === 'string' && CANCELLED_ERROR_PATTERN.test(error)
  return typeof status === 'string' && CANCELLED_STATUSES.has(status.trim().toLowerCase())
}
const CANCELLED_STATUSES = new Set(['cancelled', 'canceled'])

export function normalizeHistoryEntryStatus(entry: HistoryEntry, now = Date.now()): HistoryEntry {
  if (isStaleInFlightHistoryEntry(entry, now)) return { ...entry, status: 'failed', error: INTERRUPTED_ERROR }
  if (!isCancelledHistoryEntry(entry)) return entry
  if (entry.status === 'cancelled' && entry.error === CANCELLED_ERROR) return entry
  return { ...entry, status: 'cancelled', error: CANCELLED_ERROR }
}
