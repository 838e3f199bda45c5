/*
 * Drives the history module against a fake main process and a test page, and compares four places:
 * the list the module returns, the list the main process holds, the fallback copy in localStorage
 * and the events raised. A test fills `stored` or `lost`, may set `failure`, then calls the module
 * as a page would. The module keeps its state between tests, so each one starts with a new page
 * and a forgotten cache. Replies arrive asynchronously, so results that depend on them are read
 * after `answers()`.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../testing/testPages'
import { type HistoryChange, type HistoryEntry, withChanges } from '../../shared/historyEntry'
import { setProviderMode } from '../providers'
import * as history from './historySettings'
import { saveEnablePersistentStorage } from './persistentStorageSettings'
import { setStorageNamespace, setupStorageNamespace } from './storageNamespace'

const entry = (timestamp: number, fields: Partial<HistoryEntry> = {}): HistoryEntry => ({
  timestamp,
  text: `text ${timestamp}`,
  status: 'completed',
  serviceMode: 'cloud',
  ...fields,
})

/** A fake main process: it stores a history per account and can be made to fail. */
let stored: Map<string, HistoryEntry[]>
/** The data file's entries, when the main process has lost its own. */
let lost: unknown
/**
 * 'unreadable' spoils only the reading, 'refuses' only the saving of lists and changes, and
 * 'throws' both. Clearing a history and deleting recordings succeed regardless.
 */
let failure: 'unreadable' | 'refuses' | 'throws' | undefined

const desktopAPI = {
  getTranscriptionHistorySync(accountId: string) {
    if (failure === 'throws') throw new Error('closed')
    // Null means that the list could not be read, which differs from the empty list of an unknown
    // account. The clone imitates the process boundary: the module never shares objects with
    // `stored`.
    return failure === 'unreadable' ? null : structuredClone(stored.get(accountId) ?? [])
  },
  // The body of an async method runs up to its first await during the call, so `stored` changes
  // before the promise is handled. Some tests rely on this and look at `stored` without waiting.
  async setTranscriptionHistory(accountId: string, list: HistoryEntry[]) {
    if (failure === 'throws') throw new Error('closed')
    if (failure === 'refuses') return { success: false }
    stored.set(accountId, structuredClone(list))
    return { success: true }
  },
  async changeTranscriptionHistory(accountId: string, changes: HistoryChange[]) {
    if (failure === 'throws') throw new Error('closed')
    const list = stored.get(accountId)
    // Changes need a list to apply to. An account that has none refuses them until a whole list
    // arrives through `setTranscriptionHistory`, which is how a main process that lost its data is
    // imitated.
    if (failure === 'refuses' || !list) return { success: false }
    stored.set(accountId, withChanges(list, structuredClone(changes)))
    return { success: true }
  },
  async clearTranscriptionHistory(accountId: string) {
    stored.set(accountId, [])
    return { success: true }
  },
  deleteRecordingsOfEntries: vi.fn(async (_accountId: string, _recordings: number[]) => ({ success: true })),
  readLostTranscriptionHistory: async () => ({ transcriptionHistory: structuredClone(lost) }),
  sendSettingsUpdate() {},
}

let page: TestPage

// `forgetHistory` comes last because it already reads through the new page and the emptied
// `stored`.
beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  stored = new Map()
  lost = []
  failure = undefined
  page = openTestPage({ desktopAPI })
  forgetHistory()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/** Simulates a page restart. The module caches only the current account's history. */
function forgetHistory() {
  // Reading the other account's history pushes that of user-a out of the cache. Afterwards user-a
  // is selected but not yet read, so a test can still fill `stored` before its first call.
  setStorageNamespace('somebody else')
  history.getTranscriptionHistory()
  setStorageNamespace('a')
  page.raised.length = 0
}

/**
 * A timer fires only after all waiting promise callbacks have run, so both the fake's replies and
 * the module's reactions to them are done by then.
 */
const answers = () => new Promise((resolve) => setTimeout(resolve))
const timestamps = () => history.getTranscriptionHistory().map(({ timestamp }) => timestamp)
const storedTimestamps = (accountId = 'user-a') => stored.get(accountId)?.map(({ timestamp }) => timestamp)
/**
 * Null when user-a has no fallback copy, which is the expected state once everything has reached
 * the main process.
 */
const fallbackCopy = () => JSON.parse(page.localStorage.getItem('user-a::transcription_history') ?? 'null')
const events = () => page.raised.filter(([name]) => name !== 'local-data-saved')

it('leaves out the damaged turns of a conversation', () => {
  const turn = { question: 'Why?', answer: 'Because.' }
  const turns = [null, turn, { question: {}, answer: 'No.' }] as never
  // Only the sound turn survives of the three. The action is dropped as a whole because one of its
  // values is a number.
  stored.set('user-a', [
    entry(1, { contextConversation: { sessionId: null, turns }, contextAction: { prompt: 7 as never } }),
  ])
  expect(history.getTranscriptionHistory()).toEqual([
    entry(1, { contextConversation: { sessionId: null, turns: [turn] }, contextAction: undefined }),
  ])
})

describe('the list', () => {
  it('holds one version of each entry, oldest first', () => {
    const fuller = entry(7, { text: 'whole' })
    // At timestamp 7 the first version has a text and is completed, which scores 2 against 0 for
    // the empty pending one, so coming later does not help. At 8 both score 2 and the later one
    // wins. The last two elements have no timestamp to be filed under and are dropped.
    history.saveTranscriptionHistory([
      entry(9),
      fuller,
      entry(7, { text: '', status: 'pending', updatedAt: Date.now() }),
      entry(8, { text: 'first' }),
      entry(8, { text: 'second' }),
      { text: 'no timestamp' } as HistoryEntry,
      null as never,
    ])
    expect(history.getTranscriptionHistory()).toEqual([fuller, entry(8, { text: 'second' }), entry(9)])
  })

  it('marks entries made on the device', () => {
    setProviderMode('local')
    // Only the entry that names no service mode is marked. The second one says 'cloud' and keeps
    // that, although Local mode is on.
    history.addTranscriptionToHistory({ timestamp: 1, text: 'here' })
    history.addTranscriptionToHistory(entry(2))
    expect(history.getTranscriptionHistory()).toEqual([
      { timestamp: 1, text: 'here', serviceMode: 'local', processedOn: 'device' },
      entry(2),
    ])
  })

  it('updates an entry, and ignores an unknown one', async () => {
    history.addTranscriptionToHistory(entry(1, { text: '', status: 'pending' }))
    // Drops the events of the addition, so that the empty list below proves that an unknown
    // timestamp raises nothing.
    page.raised.length = 0
    expect(history.updateTranscriptionHistoryEntry(5, { text: 'lost' })).toBeNull()
    expect(page.raised).toEqual([])
    expect(history.cancelTranscriptionHistoryEntry(1)).toMatchObject({ status: 'cancelled', error: 'CANCELLED' })
    expect(events()).toEqual([['transcription-history-updated']])
    await answers()
    expect(stored.get('user-a')).toMatchObject([{ timestamp: 1, status: 'cancelled' }])
  })
})

it('ends what an earlier page was working on, however recent, but nothing of this page', () => {
  const now = Date.now()
  // The recent `updatedAt` keeps this entry under the age limit, so only the knowledge that
  // another page started it can end it.
  const redone = { status: 'regenerating', updatedAt: now, regenerationStartedAt: now } as const
  stored.set('user-a', [
    entry(1, { text: '', status: 'pending' }),
    entry(2, redone),
    entry(3),
    entry(now, { text: '', status: 'pending' }),
  ])
  // Started by this page, so it must stay pending in the first two calls. It is ended only after
  // the simulated restart, when it too belongs to an earlier page.
  history.addTranscriptionToHistory(entry(now + 1, { text: '', status: 'pending' }))
  expect(history.endInterruptedEntries()).toEqual([1, 2, now])
  // Pending entries fail, whereas the regenerated one keeps its earlier text and goes back to
  // completed without an error.
  expect(stored.get('user-a')).toMatchObject([
    { status: 'failed', error: 'INTERRUPTED' },
    { text: 'text 2', status: 'completed', error: null },
    entry(3),
    { status: 'failed', error: 'INTERRUPTED' },
    { status: 'pending' },
  ])
  expect(history.endInterruptedEntries()).toEqual([])
  forgetHistory()
  expect(history.endInterruptedEntries()).toEqual([now + 1])
})

describe('a new or changed entry', () => {
  beforeEach(() => {
    stored.set('user-a', [entry(1)])
  })

  it('is stored at once, without sending the rest of the list', () => {
    const sendAll = vi.spyOn(desktopAPI, 'setTranscriptionHistory')
    history.addTranscriptionToHistory(entry(2))
    history.updateTranscriptionHistoryEntry(1, { text: 'new' })
    // There is deliberately no wait here: the change must have been handed over during the call
    // itself.
    expect(stored.get('user-a')).toEqual([entry(1, { text: 'new' }), entry(2)])
    expect(sendAll).not.toHaveBeenCalled()
  })

  it('is sent with the whole list when the main process has lost its own', async () => {
    // Loads entry 1 into the cache before the main process loses it. Without this read the module
    // would start from an empty list and entry 1 would be missing below.
    history.getTranscriptionHistory()
    stored.clear()
    history.addTranscriptionToHistory(entry(2))
    await answers()
    expect(storedTimestamps()).toEqual([1, 2])
  })

  it.each([false, true])('also saves an earlier entry that failed (after a reload: %s)', async (reloads) => {
    failure = 'refuses'
    history.addTranscriptionToHistory(entry(2))
    await answers()
    failure = undefined
    // Without a reload entry 2 is still in memory. After one it can only come from the fallback
    // copy, which must be gone once the main process has accepted the list.
    if (reloads) forgetHistory()
    history.addTranscriptionToHistory(entry(3))
    await answers()
    expect([storedTimestamps(), fallbackCopy()]).toEqual([[1, 2, 3], null])
  })
})

describe('a deletion', () => {
  beforeEach(() => {
    stored.set('user-a', [entry(1), entry(2, { syncId: 'phone-2' }), entry(3)])
  })

  it('is announced to other devices, and saved before the application can quit', async () => {
    history.deleteTranscriptionHistoryItem(1)
    history.deleteTranscriptionHistoryItem(2)
    history.deleteTranscriptionHistoryItem(99)
    // Each deletion is saved before it is announced. An entry without a `syncId` is announced as
    // 'desktop-' and its timestamp, others by their own id. The unknown 99 still saves and
    // refreshes, but sends nothing to other devices.
    expect(page.raised).toEqual([
      ['local-data-saved'],
      ['transcription-history-updated'],
      ['transcription-history-deleted', { syncIds: ['desktop-1'] }],
      ['local-data-saved'],
      ['transcription-history-updated'],
      ['transcription-history-deleted', { syncIds: ['phone-2'] }],
      ['local-data-saved'],
      ['transcription-history-updated'],
    ])
    await answers()
    expect(storedTimestamps()).toEqual([3])
  })

  it('of several entries is one change and one message to the other devices', async () => {
    history.deleteTranscriptionHistoryItems([2, 1, 99])
    // The ids follow the order of the list, not the order 2, 1 of the request, and 99 adds none.
    expect(events()).toEqual([
      ['transcription-history-updated'],
      ['transcription-history-deleted', { syncIds: ['desktop-1', 'phone-2'] }],
    ])
    await answers()
    expect(storedTimestamps()).toEqual([3])
  })

  it('takes the recordings with it, except those that other entries name', () => {
    // Recording 1 is also named by entry 4, and recording 3 by an entry of user-b in localStorage,
    // so deleting entries 1 to 3 removes only recording 2. Entry 2 has no `audioTimestamp`, so its
    // own timestamp names the recording. Clearing the rest then frees recording 1.
    stored.set('user-a', [entry(1, { audioTimestamp: 1 }), entry(2), entry(3), entry(4, { audioTimestamp: 1 })])
    page.localStorage.setItem('user-b::transcription_history', '[{"timestamp":3}]')
    const { deleteRecordingsOfEntries } = desktopAPI
    history.deleteTranscriptionHistoryItems([1, 2, 3])
    expect(deleteRecordingsOfEntries).toHaveBeenLastCalledWith('user-a', [2])
    history.clearAllTranscriptionHistory()
    expect(deleteRecordingsOfEntries).toHaveBeenLastCalledWith('user-a', [1])
  })

  it('of all entries reaches other devices only when asked to', async () => {
    history.clearAllTranscriptionHistory()
    expect(events()).toEqual([['transcription-history-updated']])
    // The list is already empty at this point, yet the message to the other devices must still go
    // out.
    history.clearAllTranscriptionHistory({ everywhere: true })
    expect(events()[1]).toEqual(['transcription-history-deleted', { all: true }])
    await answers()
    expect([timestamps(), storedTimestamps()]).toEqual([[], []])
  })

  it('of all entries leaves no copy behind', async () => {
    failure = 'refuses'
    history.addTranscriptionToHistory(entry(4))
    await answers()
    // The fallback copy holds the whole list, not just the entry that was refused.
    expect(fallbackCopy()).toHaveLength(4)
    history.clearAllTranscriptionHistory()
    expect(fallbackCopy()).toBeNull()
  })
})

describe('an entry that cannot be stored', () => {
  it.each(['refuses', 'throws'] as const)('survives a page reload when the main process %s', async (how) => {
    history.addTranscriptionToHistory(entry(1))
    await answers()
    failure = how
    history.addTranscriptionToHistory(entry(2))
    await answers()
    forgetHistory()
    failure = undefined
    // Entry 1 comes from the main process and entry 2 from the fallback copy. The merged list is
    // visible at once, and the copy disappears only after the main process has taken it.
    history.setupTranscriptionHistory()
    expect(timestamps()).toEqual([1, 2])
    await answers()
    expect([storedTimestamps(), fallbackCopy()]).toEqual([[1, 2], null])
  })

  it('stays with its account when the account changes before the reply', async () => {
    failure = 'refuses'
    history.addTranscriptionToHistory(entry(1))
    // Both refusals arrive while user-b is current. The copy of user-a must still receive entry 1
    // and nothing of user-b.
    setStorageNamespace('b')
    history.addTranscriptionToHistory(entry(2))
    await answers()
    expect(fallbackCopy()).toEqual([entry(1)])
    // Without an account, neither user's entries may show.
    setStorageNamespace()
    expect(timestamps()).toEqual([])
  })

  it('is saved to the account it was made for', async () => {
    stored.set('user-a', [entry(1)])
    setStorageNamespace('b')
    // The last argument names the account, so a result that arrives after a switch reaches its
    // owner. The current user-b sees nothing and gets no stored list.
    history.addTranscriptionToHistory(entry(2), 'user-a')
    history.updateTranscriptionHistoryEntry(2, { text: 'late' }, 'user-a')
    await answers()
    expect(stored.get('user-a')).toEqual([entry(1), entry(2, { text: 'late' })])
    expect([timestamps(), stored.get('user-b')]).toEqual([[], undefined])
  })

  it('never overwrites a newer list', async () => {
    failure = 'refuses'
    history.addTranscriptionToHistory(entry(1))
    await answers()
    failure = undefined
    // This successful save must also discard the fallback copy, or the restart below would bring
    // entry 1 back from it.
    history.deleteTranscriptionHistoryItem(1)
    await answers()
    forgetHistory()
    expect(timestamps()).toEqual([])
  })
})

describe('a stored list that could not be read', () => {
  beforeEach(() => {
    stored.set('user-a', [entry(1), entry(2)])
  })

  it.each<[how: 'unreadable' | 'throws', change: string, run: () => void, then: number[]]>([
    ['unreadable', 'an addition', () => history.addTranscriptionToHistory(entry(9)), [1, 2, 8, 9]],
    ['throws', 'an addition', () => history.addTranscriptionToHistory(entry(9)), [1, 2, 8, 9]],
    ['unreadable', 'a deletion', () => history.deleteTranscriptionHistoryItem(2), [1, 8]],
    ['unreadable', 'a change', () => history.updateTranscriptionHistoryEntry(2, { text: 'new' }), [1, 2, 8]],
    ['unreadable', 'a whole list', () => history.saveTranscriptionHistory([entry(8), entry(9)]), [1, 2, 8, 9]],
  ])('(%s) is read again before %s', async (how, _change, run, then) => {
    failure = how
    history.addTranscriptionToHistory(entry(8))
    await answers()
    // The page shows only its own addition, and nothing was sent. In the 'unreadable' rows the
    // fake would have accepted a list, so the intact [1, 2] shows that the module held it back.
    expect([timestamps(), storedTimestamps()]).toEqual([[8], [1, 2]])
    expect(fallbackCopy()).toEqual([entry(8)])
    failure = undefined
    run()
    await answers()
    // The change is applied to the stored entries joined with entry 8. Deleting 2 therefore gives
    // [1, 8], although 2 was unknown to the page before, and saving the whole list [8, 9] adds to
    // 1 and 2 instead of replacing them.
    expect([timestamps(), storedTimestamps(), fallbackCopy()]).toEqual([then, then, null])
  })
})

describe('a lost history', () => {
  it('is restored from the data file, but never an older version of an entry', async () => {
    const cancelled = entry(2, { text: '', status: 'cancelled', error: 'CANCELLED' })
    stored.set('user-a', [cancelled])
    // The data file's version of entry 2 has a text and is completed, so it would win by
    // completeness. The restore must keep the cancelled one all the same.
    lost = [entry(1), entry(2), entry(3)]
    history.setupTranscriptionHistory()
    expect(history.getTranscriptionHistoryState()).toEqual({ entries: [cancelled], restoring: true })
    await answers()
    expect(history.getTranscriptionHistoryState()).toEqual({
      entries: [entry(1), cancelled, entry(3)],
      restoring: false,
    })
    expect(events()).toEqual([['transcription-history-updated']])
    // The first wait covers reading the data file, this second one the saving of the merged list.
    await answers()
    expect(storedTimestamps()).toEqual([1, 2, 3])
  })

  it('is not restored while the data file is turned off', async () => {
    lost = [entry(1)]
    saveEnablePersistentStorage(false)
    history.setupTranscriptionHistory()
    await answers()
    expect([timestamps(), events()]).toEqual([[], []])
  })

  it('is not restored if it was cleared or the account changed meanwhile', async () => {
    lost = [entry(1)]
    history.setupTranscriptionHistory()
    // Clears while the data file is still being read. The late reply must not bring the entry
    // back.
    history.clearAllTranscriptionHistory()
    await answers()
    expect(timestamps()).toEqual([])

    forgetHistory()
    history.setupTranscriptionHistory()
    lost = 'damaged'
    setStorageNamespace('b')
    await answers()
    expect(timestamps()).toEqual([])
    // Nothing is restored for the new account, but the end of the restore is still announced, by
    // an event of its own.
    expect(events().at(-1)).toEqual(['history-restore-finished'])
  })
})

it('follows the account that signs in', () => {
  setupStorageNamespace()
  stored.set('user-b', [entry(5)])
  history.setupTranscriptionHistory()
  // The switch alone must load the other list and raise the update event, with no change to any
  // entry.
  setStorageNamespace('b')
  expect(timestamps()).toEqual([5])
  expect(events()).toContainEqual(['transcription-history-updated'])
})

it('works in a page outside the application', () => {
  // With no main process to read from or save to, additions and deletions must still work within
  // the page.
  delete (page as { desktopAPI?: unknown }).desktopAPI
  history.addTranscriptionToHistory(entry(1))
  history.addTranscriptionToHistory(entry(2))
  history.deleteTranscriptionHistoryItem(1)
  expect(timestamps()).toEqual([2])
})

it('regenerates in fast mode by default', () => {
  history.saveHistoryRegenerateMode('translate')
  expect(history.getHistoryRegenerateMode()).toBe('translate')
  // An unknown mode reads back as 'fast', not as the 'translate' that was saved before it.
  history.saveHistoryRegenerateMode('slow' as never)
  expect(history.getHistoryRegenerateMode()).toBe('fast')
})

it('gives a stored entry without text an empty string', () => {
  // Covers both ways a text can be absent: no such field, and null.
  stored.set('user-a', [{ timestamp: 1 }, { timestamp: 2, text: null }] as unknown as HistoryEntry[])
  forgetHistory()
  expect(history.getTranscriptionHistory().map(({ text }) => text)).toEqual(['', ''])
})
