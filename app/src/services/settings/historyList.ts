import type { HistoryEntry } from '../../shared/historyEntry'
import { normalizeHistoryEntryStatus } from './historyEntryStatus'

/**
 * Sorts oldest first, gives every entry a text and fails stale runs. Of two entries with the same timestamp the more complete one is
 * kept, or the later one on a tie.
 */
export function normalizeHistoryEntries(list: unknown): HistoryEntry[] {
  if (!Array.isArray(list)) return []
  const now = Date.now()
  const entries = new Map<number, HistoryEntry>()
  for (const element of list) {
    if (typeof element !== 'object' || (element?.timestamp ?? null) === null) continue
    const entry = normalizeHistoryEntryStatus(
      typeof element.text === 'string' ? element : { ...element, text: '' },
      now,
    )
    const other = entries.get(entry.timestamp)
    if (!other || fullness(entry) >= fullness(other)) entries.set(entry.timestamp, entry)
  }
  return [...entries.values()].sort((one, other) => time(one) - time(other))
}

const fullness = ({ text, status, audioTimestamp }: HistoryEntry) =>
  Number(Boolean(text)) + Number(status === 'completed') + Number(Boolean(audioTimestamp))

const time = ({ timestamp }: HistoryEntry) => Number(timestamp) || 0

/** Puts one entry into a normalised list, without looking at each of the others. */
export function withEntry(list: HistoryEntry[], entry: HistoryEntry): HistoryEntry[] {
  const index = list.findLastIndex(({ timestamp }) => timestamp <= entry.timestamp)
  if (index < 0 || list[index]?.timestamp !== entry.timestamp) return list.toSpliced(index + 1, 0, entry)
  return list.with(index, entry)
}
