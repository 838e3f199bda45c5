/*
 * Runs the clean-up against a recordings folder held in memory. `openHistory` fills that folder
 * and account a's history together and makes a the current account; each test then changes either
 * side, runs the clean-up and checks what is left or what was asked for.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createHistoryBridge } from '../../testing/historyBridge'
import { openTestPage } from '../../testing/testPages'
import type { HistoryEntry } from '../shared/historyEntry'
import { cleanUpRecordings, deleteOldRecordings } from './oldRecordings'
import { getTranscriptionHistory } from './settings/historySettings'
import { setStorageNamespace } from './settings/storageNamespace'

let saved: Set<number>
let othersRecordings: number[]
const deleteUnnamed = vi.fn(async (_recordings: number[]) => ({ success: true }))
/**
 * These methods read `saved` and `othersRecordings` when called, so a test can change both after
 * the page is open.
 */
const audio = {
  listAudio: async () => [...saved],
  deleteAudio: async (timestamp: number) => ({ success: saved.delete(timestamp) }),
  deleteUnnamed,
  listOthers: async () => othersRecordings,
}

/** Entries 1 to `count`, each with a recording. */
function openHistory(count: number, fields: Record<number, Partial<HistoryEntry>> = {}) {
  const entries = Array.from({ length: count }, (_, index): HistoryEntry => {
    const timestamp = index + 1
    return { timestamp, text: 'Hello.', status: 'completed', audioTimestamp: timestamp, ...fields[timestamp] }
  })
  // Built from the timestamps, not `audioTimestamp`, so an entry that points to another recording
  // leaves its own one unnamed.
  saved = new Set(entries.map(({ timestamp }) => timestamp))
  othersRecordings = []
  const page = openTestPage({ desktopAPI: { audio, ...createHistoryBridge(new Map([['user-a', entries]])) } })
  // The history of an earlier test is cached.
  setStorageNamespace('somebody else')
  // Reading here replaces that cache, so the next read for a reaches this test's bridge.
  getTranscriptionHistory()
  setStorageNamespace('a')
  return page
}

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue()
  deleteUnnamed.mockClear()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('keeps the newest 60 recordings, and older ones that are still to be transcribed', async () => {
  openHistory(70, {
    2: { status: 'failed', text: '', error: 'OFFLINE' },
    3: { status: 'failed', text: '', error: 'NO_SPEECH_DETECTED' },
    4: { status: 'pending', text: '', updatedAt: Date.now() },
    5: { status: 'regenerating', updatedAt: Date.now() },
    6: { status: 'cancelled', text: '' },
    // Ask keeps its answer elsewhere.
    7: { text: '', kind: 'context_action' },
    // A text that was transcribed again from the first recording.
    70: { audioTimestamp: 1 },
  })
  saved.add(99)
  await deleteOldRecordings(8)
  // Newest first, the named recordings are 1 (through entry 70), then 69 down to 2, and the first
  // 60 of them end at 11. Of the rest, 2, 4 and 5 still need transcribing and 8 was just made. No
  // entry names 70 or 99, and this function leaves such recordings alone.
  const expected = [1, 2, 4, 5, 8, ...Array.from({ length: 59 }, (_, index) => index + 11), 70, 99]
  expect([...saved].sort((a, b) => a - b)).toEqual(expected)
})

it('keeps old recordings that another account names too, as after an import of its backup', async () => {
  const page = openHistory(70)
  await cleanUpRecordings()
  expect(saved.size).toBe(60)

  // The switch drops the cached recordings of others. Otherwise the empty set from the clean-up
  // would be used again, and 3 and 4 would be deleted.
  setStorageNamespace('b')
  othersRecordings = [3]
  page.localStorage.setItem('user-b::transcription_history', '[{"timestamp":4}]')
  setStorageNamespace('a')
  for (const recording of [2, 3, 4, 5]) saved.add(recording)
  await deleteOldRecordings()
  expect([...saved].slice(60)).toEqual([3, 4])
})

it('deletes nothing of another account, nor while the history cannot be read', async () => {
  const page = openHistory(70)
  setStorageNamespace('b')
  await deleteOldRecordings()
  Object.assign(page.bridge.desktopAPI as object, { getTranscriptionHistorySync: () => null })
  vi.spyOn(console, 'error').mockReturnValue()
  setStorageNamespace('a')
  await deleteOldRecordings()
  expect(saved.size).toBe(70)
})

it('asks at the start for the removal of recordings that neither this account nor the window storage names', async () => {
  const page = openHistory(3)
  await cleanUpRecordings()
  expect(deleteUnnamed).not.toHaveBeenCalled()
  page.localStorage.setItem('user-b::transcription_history', '[{"timestamp":7},{"timestamp":70,"audioTimestamp":8}]')
  saved.add(7).add(8).add(9)
  await cleanUpRecordings()
  // The fallback copy names 7 by its timestamp and 8 by its `audioTimestamp`, which leaves 9.
  expect(deleteUnnamed).toHaveBeenCalledExactlyOnceWith([9])
})
