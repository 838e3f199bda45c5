/*
 * Runs the hotkeys against the real history and glossary settings, with the regeneration service
 * mocked and two spies recording what is inserted and which statuses are sent. A test presses a
 * hotkey by calling its method, then compares the recorded calls. The clock is faked because a
 * paste depends on the time since the previous one, so a test that pastes twice has to advance it
 * by hand.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createHistoryBridge } from '../../../../testing/historyBridge'
import { openTestPage } from '../../../../testing/testPages'
import { getSmartGlossary } from '../../../services/settings/glossarySettings'
import { addTranscriptionToHistory, updateTranscriptionHistoryEntry } from '../../../services/settings/historySettings'
import {
  regenerateFromBlob,
  regenerateHistoryEntry,
  regenerateLatestEntry,
} from '../../../services/transcriptRegenerator'
import { formatAskTurnsText } from '../../../shared/askHistory'
import type { CancelledClip } from './cancelledRecording'
import { createSessionHotkeys } from './sessionHotkeys'

vi.mock('../../../services/transcriptRegenerator')

const insertText = vi.fn()
const sendTranscriptionStatus = vi.fn()
let cancelled: CancelledClip | undefined
let hotkeys: ReturnType<typeof createSessionHotkeys>

beforeEach(() => {
  vi.useFakeTimers({ now: 1_800_000_000_000 })
  openTestPage({
    desktopAPI: {
      ...createHistoryBridge(),
      sendSettingsUpdate: () => {},
      insertText,
      sendTranscriptionStatus,
    },
  })
  cancelled = undefined
  // The callback reads the variable at each press, so a test can set a clip after this line. A new
  // set of hotkeys also forgets the last paste, so the first press in a test is never taken for a
  // repeat.
  hotkeys = createSessionHotkeys(() => cancelled)
})
afterEach(() => {
  // The spies are shared by the whole file, so calls left over from one test would break the exact
  // call lists of the next.
  vi.resetAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

describe('regenerate', () => {
  const audioBlob = new Blob(['sound'])
  const success = { success: true, text: 'Text.' } as const

  it('recovers a cancelled dictation from its history entry, or from its clip if there is no entry', async () => {
    vi.mocked(regenerateHistoryEntry).mockResolvedValue(success)
    addTranscriptionToHistory({ timestamp: 7, text: '', status: 'cancelled' })
    cancelled = { audioBlob, entry: Promise.resolve(7) }
    await hotkeys.regenerateLatest()
    expect(regenerateHistoryEntry).toHaveBeenCalledWith({ timestamp: 7, replaceExisting: true })

    vi.mocked(regenerateFromBlob).mockResolvedValue({ success: false, error: 'quota' })
    // Neither value leads to an entry: one clip never got a timestamp, and timestamp 6 is not in
    // the history, which holds only 7, as after a deletion. Both fall back to the audio itself.
    for (const entry of [undefined, 6]) {
      cancelled = { audioBlob, entry: Promise.resolve(entry) }
      await hotkeys.regenerateLatest()
      expect(regenerateFromBlob).toHaveBeenLastCalledWith(audioBlob, {})
    }
    // Two calls for two clips also prove that the first clip, whose entry existed, was not sent as
    // a blob.
    expect(regenerateFromBlob).toHaveBeenCalledTimes(2)
  })

  it('otherwise regenerates the newest entry, and says when there is none', async () => {
    vi.mocked(regenerateLatestEntry).mockResolvedValue(success)
    await hotkeys.regenerateLatest()
    expect(sendTranscriptionStatus).not.toHaveBeenCalled()
    // The status depends on this exact error. Other failures, such as the quota error above, do
    // not report that there is nothing to recover.
    vi.mocked(regenerateLatestEntry).mockResolvedValue({ success: false, error: 'NO_ELIGIBLE_ENTRY' })
    await hotkeys.regenerateLatest()
    expect(sendTranscriptionStatus.mock.calls).toEqual([['nothing-to-recover']])
  })
})

it('pastes the newest text again, once per press', () => {
  hotkeys.pasteLatest()
  expect([insertText.mock.calls, sendTranscriptionStatus.mock.calls]).toEqual([[], [['nothing-to-paste']]])
  const texts = ['Older.', 'Newest.', 'from a file', 'half', '']
  // Entries 3, 4 and 5 are newer but unusable: one comes from a file, one is pending and one has
  // no text. That leaves entry 2, "Newest.".
  const fields = [{}, {}, { kind: 'file' }, { status: 'pending', updatedAt: Date.now() }, {}] as const
  for (const [index, text] of texts.entries()) {
    addTranscriptionToHistory({ timestamp: index + 1, text, status: 'completed', ...fields[index] })
  }
  // A regeneration leaves the earlier text until it succeeds.
  for (const [wait, status] of [
    [400, 'failed'],
    [399, 'failed'],
    [1, 'regenerating'],
  ] as const) {
    // The waits surround the 400 ms limit for repeats. The press after 399 ms is ignored and does
    // not restart the interval, so 1 ms more makes 400 and the third press pastes: two pastes from
    // three presses.
    updateTranscriptionHistoryEntry(2, { status, updatedAt: Date.now() })
    vi.advanceTimersByTime(wait)
    hotkeys.pasteLatest()
  }
  expect(insertText.mock.calls).toEqual([['Newest. '], ['Newest. ']])
})

it('pastes the last dictation of the account even if the clock was set back', () => {
  const start = Date.now()
  addTranscriptionToHistory({ timestamp: start, text: 'Older.' })
  hotkeys.pasteLatest()
  // The second entry gets a timestamp one hour before the first, so picking the highest timestamp
  // would paste the wrong text.
  vi.setSystemTime(start - 3_600_000)
  addTranscriptionToHistory({ timestamp: Date.now(), text: 'Newer.' })
  vi.advanceTimersByTime(400)
  hotkeys.pasteLatest()
  expect(insertText.mock.calls).toEqual([['Older. '], ['Newer. ']])
})

it('pastes the newest dictation after a crash, which loses what the window storage noted last', () => {
  addTranscriptionToHistory({ timestamp: Date.now(), text: 'Older.' })
  const before = window.localStorage.getItem('anon::last_dictation')
  vi.advanceTimersByTime(1000)
  addTranscriptionToHistory({ timestamp: Date.now(), text: 'Newest.' })
  // Puts back the note from before the second dictation, as if its last write had been lost. The
  // history still has both entries, and the newer one must win over the outdated note.
  window.localStorage.setItem('anon::last_dictation', before ?? 'null')
  hotkeys.pasteLatest()
  expect(insertText.mock.calls).toEqual([['Newest. ']])
})

it('pastes only the last answer of an Ask conversation', () => {
  const text = formatAskTurnsText([
    { question: 'Make it polite.', selection: 'Go.', answer: 'Please go.' },
    { question: 'Shorter.', answer: 'Please.' },
  ])
  addTranscriptionToHistory({ timestamp: 100, text, kind: 'context_action' })
  hotkeys.pasteLatest()
  expect(insertText).toHaveBeenCalledWith('Please. ')
})

// Each row gives the selection, the expected status and the resulting glossary. Line breaks and
// runs of spaces become one space, and 81 characters is one more than the longest term allowed.
it.each([
  ['  ', ['glossary-no-selection'], []],
  [' New\n York ', ['glossary-added', { term: 'New York' }], ['New York']],
  ['x'.repeat(81), ['glossary-too-long'], []],
])('handles adding the selection %o to the glossary', (selection, told, terms) => {
  hotkeys.addToGlossary(selection)
  expect(sendTranscriptionStatus.mock.calls).toEqual([told])
  expect(getSmartGlossary()).toEqual(terms)
})

it('detects a duplicate glossary term regardless of case', () => {
  hotkeys.addToGlossary('Vudedir')
  hotkeys.addToGlossary('vudedir')
  // The status names the spelling just selected, while the glossary keeps the first one.
  expect(sendTranscriptionStatus).toHaveBeenLastCalledWith('glossary-duplicate', { term: 'vudedir' })
  expect(getSmartGlossary()).toEqual(['Vudedir'])
})
