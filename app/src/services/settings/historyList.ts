import type { AskTurn, HistoryEntry } from '../../shared/historyEntry'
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
    const entry = normalizeHistoryEntryStatus(withReadableTexts(element), now)
    const other = entries.get(entry.timestamp)
    if (!other || fullness(entry) >= fullness(other)) entries.set(entry.timestamp, entry)
  }
  return [...entries.values()].sort((one, other) => time(one) - time(other))
}

/** A single damaged text would keep the whole History page from being drawn. An entry without one stays the same object. */
function withReadableTexts(entry: HistoryEntry): HistoryEntry {
  const { text, contextConversation: conversation, contextAction: action } = entry
  const repairs: Partial<HistoryEntry> = {}
  if (typeof text !== 'string') repairs.text = ''
  if (action && !areTexts(Object.values(action))) repairs.contextAction = undefined
  if (Array.isArray(conversation?.turns) && !conversation.turns.every(isTurn)) {
    repairs.contextConversation = { ...conversation, turns: conversation.turns.filter(isTurn) }
  }
  return Object.keys(repairs).length ? { ...entry, ...repairs } : entry
}

const areTexts = (values: unknown[]) => values.every((value) => typeof (value ?? '') === 'string')
const isTurn = (turn: AskTurn | null) =>
  typeof turn?.question === 'string' && typeof turn.answer === 'string' && areTexts([turn.selection])

const fullness = ({ text, status, audioTimestamp }: HistoryEntry) =>
  Number(Boolean(text)) + Number(status === 'completed') + Number(Boolean(audioTimestamp))

const time = ({ timestamp }: HistoryEntry) => Number(timestamp) || 0

/** Puts one entry into a normalised list, without looking at each of the others. */
export function withEntry(list: HistoryEntry[], entry: HistoryEntry): HistoryEntry[] {
  const index = list.findLastIndex(({ timestamp }) => timestamp <= entry.timestamp)
  if (index < 0 || list[index]?.timestamp !== entry.timestamp) return list.toSpliced(index + 1, 0, entry)
  return list.with(index, entry)
}
