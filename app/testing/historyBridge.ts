/*
 * Imitates the history part of the bridge in memory. Reads and writes share one map from account
 * to entries, which a caller can pass in to prepare or inspect it.
 */
import { type HistoryChange, type HistoryEntry, withChanges } from '../src/shared/historyEntry'

/** The bridge members that read and write each account's history, backed by a map. */
export function createHistoryBridge(histories = new Map<string, HistoryEntry[]>()) {
  const read = (account: string) => histories.get(account) ?? []
  // `Map.set` returns the map, so this reports success every time.
  const write = async (account: string, list: HistoryEntry[]) => ({ success: Boolean(histories.set(account, list)) })
  return {
    getTranscriptionHistorySync: (account: string): HistoryEntry[] | null => read(account),
    setTranscriptionHistory: write,
    clearTranscriptionHistory: (account: string) => write(account, []),
    deleteRecordingsOfEntries: async (_account: string, _recordings: number[]) => ({ success: true }),
    // An account without a list is refused, but a cleared one still has its empty list and accepts
    // changes.
    changeTranscriptionHistory: async (account: string, changes: HistoryChange[]) =>
      histories.has(account) ? write(account, withChanges(read(account), changes)) : { success: false },
  }
}
