/*
 * Runs regenerations against the real history and recording store, while transcription, audio
 * analysis and the rewriting model are mocked. A fake desktop bridge writes statuses, pastes and
 * hand-overs to one list, so a test can check their order as well as the resulting history. Tests
 * usually add entries with given, start a run and compare both. Time stands still unless a test
 * advances it, and each test gets its own storage namespace.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createHistoryBridge } from '../../testing/historyBridge'
import { openTestPage } from '../../testing/testPages'
import type { HistoryEntry } from '../shared/historyEntry'
import { cancelEntryProcessing } from './historyCancellation'
import { analyzeAudioContent } from './ownKey/audioAnalysis'
import { setProviderMode } from './providers'
import { saveRecording } from './recordings'
import { saveEnableGpt } from './settings/gptSettings'
import {
  addTranscriptionToHistory,
  clearAllTranscriptionHistory,
  getTranscriptionHistory,
} from './settings/historySettings'
import { setStorageNamespace } from './settings/storageNamespace'
import { enhanceWithContext } from './textProcessor/gpt'
import { regenerateFromBlob, regenerateHistoryEntry, regenerateLatestEntry } from './transcriptRegenerator'
import { hasRegenerationTakeover } from './transcriptRegenerator/takeover'
import { transcribeAudio } from './whisperClient'

vi.mock('./ownKey/audioAnalysis')
vi.mock('./textProcessor/gpt')
vi.mock('./whisperClient')

const NOW = 1_800_000_000_000
/**
 * Read when saveAudio is called, so a test can free the disk halfway by assigning another answer.
 */
let diskAnswer: { success: boolean; error?: string }
/** What the main process was asked to do, in order. */
let asked: string[]
const sendStatus = vi.fn()
/**
 * Holds the callback subscribed last. It is set only once a run has subscribed, so a test must
 * start its run before calling it.
 */
let cancel: (request: { source: string }) => void
const subscriptions = new Set<unknown>()

beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  vi.useFakeTimers({ now: NOW })
  asked = []
  openTestPage({
    desktopAPI: {
      ...createHistoryBridge(),
      sendSettingsUpdate: () => {},
      sendTranscriptionStatus: sendStatus.mockImplementation((status: string) => asked.push(status)),
      // The quotes make the space that is pasted after the text visible in the expected values.
      insertText: (text: string) => asked.push(`paste "${text}"`),
      contextSession: { requestRegenerate: (timestamp: number) => asked.push(`hand ${timestamp} to Ask`) },
      audio: {
        // The disk returns 9 bytes for any recording, while the blobs made in the tests have 5, so
        // the size that is transcribed tells where the recording came from.
        loadAudio: async () => ({ success: true, audioBlob: new Uint8Array(9) }),
        saveAudio: async () => diskAnswer,
      },
      onCancelRecording(callback: (event: object, request: { source: string }) => void) {
        subscriptions.add(callback)
        cancel = (request) => callback({}, request)
        return () => subscriptions.delete(callback)
      },
    },
  })
  setStorageNamespace(crypto.randomUUID())
  setProviderMode('cloud')
  // afterEach resets the mocks, so these default answers have to be given again before each test.
  vi.mocked(analyzeAudioContent).mockResolvedValue({ hasSpeech: true, durationSeconds: 4 })
  vi.mocked(transcribeAudio).mockResolvedValue('New text.')
})
afterEach(() => {
  // A cancel subscription that outlives its run fails the test that started it, whatever else that
  // test checks.
  expect(subscriptions.size).toBe(0)
  vi.resetAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * Entries refer to recording 1 unless told otherwise, even those with another timestamp. That
 * makes them eligible as the latest recording; a test that wants an entry without one passes
 * audioTimestamp: null.
 */
function given(fields: Partial<HistoryEntry> = {}): HistoryEntry {
  const entry = { timestamp: 1, text: 'Old text.', status: 'completed', audioTimestamp: 1, ...fields } as const
  addTranscriptionToHistory(entry)
  return entry
}
const history = () => getTranscriptionHistory()

it('writes the new text to a new entry, and leaves the completed one unchanged', async () => {
  given()
  expect(await regenerateHistoryEntry({ timestamp: 1 })).toEqual({ success: true, text: 'New text.' })
  // The new entry is stamped with the frozen clock and refers to the same recording as the old
  // one.
  expect(history()).toMatchObject([
    { timestamp: 1, text: 'Old text.', status: 'completed' },
    { timestamp: NOW, text: 'New text.', status: 'completed', audioTimestamp: 1 },
  ])
  expect(asked).toEqual(['transcribing', 'prompt-applying', 'paste "New text. "', 'completed'])
})

describe('a recording that could not be saved', () => {
  const sentBytes = () => vi.mocked(transcribeAudio).mock.lastCall?.[0].size
  // Runs after the outer setup. saveRecording resolves although the disk refuses, and the
  // recording stays in memory.
  beforeEach(async () => {
    diskAnswer = { success: false, error: 'ENOSPC: no space left on device' }
    await saveRecording(new Blob(['sound']), 1, 'anon')
    given({ text: '', status: 'failed' })
  })

  it('is transcribed from memory, and then let go', async () => {
    await regenerateLatestEntry({})
    expect(sentBytes()).toBe(5)
    expect(history()).toMatchObject([{ text: 'New text.', audioTimestamp: null }])
    // The copy in memory served one successful run. This one gets the 9 bytes from the disk, and
    // the null above shows that the entry no longer claims a saved recording.
    await regenerateHistoryEntry({ timestamp: 1 })
    expect(sentBytes()).toBe(9)
  })

  it('is saved as soon as the disk has room', async () => {
    diskAnswer = { success: true }
    // Saving any later recording also saves the one that was left over, so recording 1 is then
    // read from the disk and its entry keeps the reference.
    await saveRecording(new Blob(['other']), 2, 'anon')
    await regenerateLatestEntry({})
    expect(sentBytes()).toBe(9)
    expect(history()).toMatchObject([{ text: 'New text.', audioTimestamp: 1 }])
  })

  it('is let go when the history is cleared, and not saved later', async () => {
    clearAllTranscriptionHistory()
    // Puts the same entry back, so that a copy surviving the clearing would be found again and
    // show up as 5 bytes.
    given({ text: '', status: 'failed' })
    await regenerateLatestEntry({})
    expect(sentBytes()).toBe(9)
  })
})

it('takes over the newest recording while its dictation is still being processed', async () => {
  given()
  given({ timestamp: 2, text: '', status: 'pending' })
  // This entry is newer but has no recording, so the search for the latest one skips it and takes
  // entry 2.
  given({ timestamp: 3, text: 'from a file', kind: 'file', audioTimestamp: null })
  // Not awaited yet: the status and the takeover mark are set before the run first waits, so both
  // can be checked right after the call.
  const run = regenerateLatestEntry({})
  expect(history()[1]).toMatchObject({ status: 'regenerating', regenerationStartedAt: NOW })
  // Even if the entry is deleted now, its dictation must not paste a second text.
  expect(hasRegenerationTakeover(2)).toBe(true)
  await run
  expect(history()[1]).toMatchObject({ text: 'New text.', status: 'completed' })
  expect(history()).toHaveLength(3)
})

it('runs once per entry, however often it is requested', async () => {
  given({ status: 'failed' })
  // The second request finds the first one's promise and shares its result, so its translate mode
  // has no effect.
  const runs = [regenerateHistoryEntry({ timestamp: 1 }), regenerateHistoryEntry({ timestamp: 1, mode: 'translate' })]
  const [first, second] = await Promise.all(runs)
  expect(first).toBe(second)
  expect(transcribeAudio).toHaveBeenCalledOnce()
  // The finished run has left the map of active runs, so this request transcribes again.
  await regenerateHistoryEntry({ timestamp: 1 })
  expect(transcribeAudio).toHaveBeenCalledTimes(2)
})

it.each([
  ['is not pasted while that page is in front', true, []],
  ['is pasted into the program that is in front by then', false, ['paste "New text. "']],
])('a text regenerated by a click on a page %s', async (_case, isPageInFront, pastes) => {
  // The focus is read when the text is ready, not at the click, so this stands for the window in
  // front at that moment.
  vi.stubGlobal('document', { hasFocus: () => isPageInFront })
  given({ status: 'failed' })
  await regenerateHistoryEntry({ timestamp: 1, isFromPage: true })
  expect(asked.filter((request) => request.startsWith('paste'))).toEqual(pastes)
})

it('keeps a late text in the history instead of pasting it', async () => {
  given({ status: 'failed' })
  // The time passes while the run waits for its transcription. The paste limit then reports the
  // delay and refuses the paste, but the text was stored before that check.
  vi.mocked(transcribeAudio).mockImplementation(async () => {
    await vi.advanceTimersByTimeAsync(61_000)
    return 'New text.'
  })
  await regenerateHistoryEntry({ timestamp: 1 })
  expect(history()).toMatchObject([{ text: 'New text.', status: 'completed' }])
  expect(asked).toEqual(['transcribing', 'delayed', 'prompt-applying', 'late-text', 'completed'])
})

describe('a run that produces no text', () => {
  // Each function is called after the entry exists and sets up the trouble its key names. The
  // cancelled transcription never settles, so only the abort signal can end that run.
  const troubles = {
    'is cancelled': () =>
      vi.mocked(transcribeAudio).mockImplementation(() => new Promise(() => cancel({ source: 'microphone-ui' }))),
    'finds no speech': () => vi.mocked(analyzeAudioContent).mockResolvedValue({ hasSpeech: false, durationSeconds: 4 }),
    'gets no text': () => vi.mocked(transcribeAudio).mockResolvedValue(''),
    fails: () => vi.mocked(transcribeAudio).mockRejectedValue(Object.assign(new Error('x'), { code: 'quota' })),
    'is signed out': () => {
      // The reason sits in the cause, while the outer message only says that the transcription
      // failed. The expected result is signedOut, so the cause has to be looked at.
      const cause = new Error('Auth session missing!')
      vi.mocked(transcribeAudio).mockRejectedValue(new Error('CLOUD_TRANSCRIPTION_FAILED', { cause }))
    },
  }
  // The columns are the trouble, the status before and after, the stored error and the statuses
  // sent after 'transcribing'. A completed entry survives a cancellation or silence, but any other
  // failure marks it failed: with 'quota' it goes from completed to failed.
  it.each([
    ['is cancelled', 'completed', 'completed', null, ['completed']],
    ['is cancelled', 'pending', 'cancelled', 'CANCELLED', ['completed']],
    ['finds no speech', 'completed', 'completed', null, ['no-speech', 'completed']],
    ['finds no speech', 'failed', 'failed', 'NO_SPEECH_DETECTED', ['no-speech', 'completed']],
    ['gets no text', 'pending', 'failed', 'TRANSCRIPTION_EMPTY', ['no-speech']],
    ['fails', 'completed', 'failed', 'quota', ['regenerate-needed']],
    ['is signed out', 'failed', 'failed', 'signedOut', ['regenerate-needed']],
  ] as const)(
    '%s: an entry that was %s is %s (%s), and keeps its text',
    async (trouble, before, after, error, told) => {
      given({ status: before })
      troubles[trouble]()
      // Without replaceExisting, a completed entry would be left alone and the run would have no
      // entry to write its outcome to.
      expect(await regenerateHistoryEntry({ timestamp: 1, replaceExisting: true })).toMatchObject({ success: false })
      expect(history()).toMatchObject([{ text: 'Old text.', status: after, error }])
      expect(asked).toEqual(['transcribing', ...told])
    },
  )
})

// The status belongs to entry 1, and entry 2 is always failed and newer. Regenerating 1 therefore
// reports isOlder as true, and regenerating 2 reports false.
it.each([
  [1, 'failed', true],
  [1, 'completed', true],
  [2, 'failed', false],
] as const)(
  'reports whether the hotkey would take another recording than the one of entry %i, which was %s: %s',
  async (timestamp, status, isOlder) => {
    given({ status })
    given({ timestamp: 2, status: 'failed' })
    vi.mocked(transcribeAudio).mockRejectedValue(new Error('Failed to fetch'))
    await regenerateHistoryEntry({ timestamp })
    // The flag is worked out at the start and again after the failure, so both calls must carry
    // it.
    expect(sendStatus.mock.calls).toMatchObject([
      ['transcribing', { isOlder }],
      ['regenerate-needed', { isOlder }],
    ])
  },
)

describe('cancelling an entry in the history', () => {
  it.each([
    ['completed', 'completed'],
    ['failed', 'cancelled'],
  ] as const)('ends its regeneration and no other: one that was %s is %s', async (before, after) => {
    given({ status: before })
    given({ timestamp: 2, status: 'failed' })
    // Both runs are under way before the cancellation, which must reach only the one tied to entry
    // 1.
    const runs = [1, 2].map((timestamp) => regenerateHistoryEntry({ timestamp, replaceExisting: true }))
    cancelEntryProcessing(1)
    expect(await Promise.all(runs)).toMatchObject([{ error: 'REGENERATION_CANCELLED' }, { success: true }])
    expect(history()).toMatchObject([
      { text: 'Old text.', status: after },
      { text: 'New text.', status: 'completed' },
    ])
    expect(asked.filter((request) => request.startsWith('paste'))).toHaveLength(1)
  })

  // The status 'regenerating' has replaced the earlier one, so with no run to remember it the text
  // decides: an entry with text becomes completed, an empty one cancelled.
  it.each([
    ['pending', '', 'cancelled'],
    ['regenerating', '', 'cancelled'],
    ['regenerating', 'Old text.', 'completed'],
    ['completed', 'Old text.', 'completed'],
  ] as const)('without a run, %s with the text "%s" becomes %s', (status, text, after) => {
    given({ status, text, updatedAt: NOW })
    cancelEntryProcessing(1)
    expect(history()).toMatchObject([{ status: after, text }])
  })
})

it('is cancelled by an account switch, but not by the cancel hotkey', async () => {
  let answer: (text: string) => void = () => {}
  vi.mocked(transcribeAudio).mockImplementation(
    () =>
      new Promise((resolve) => {
        answer = resolve
      }),
  )
  const begin = async () => {
    const run = regenerateFromBlob(new Blob(['sound']), {})
    // Lets the pending promises proceed until the transcription is requested, which is when answer
    // is set.
    await vi.advanceTimersByTimeAsync(0)
    cancel({ source: 'cancel-hotkey' })
    // Wrapped in an object because an async function that returns a promise waits for it. Awaiting
    // begin would then never finish, as the answer is given only afterwards.
    return { run }
  }
  const first = await begin()
  answer('New text.')
  expect(await first.run).toMatchObject({ success: true })
  const second = await begin()
  setStorageNamespace('somebody-else')
  expect(await second.run).toEqual({ success: false, error: 'REGENERATION_CANCELLED' })
  // The history is now that of the new account, and it must not have received a text. The only
  // paste comes from the first run.
  expect([history(), asked.filter((step) => step.startsWith('paste'))]).toEqual([[], ['paste "New text. "']])
})

// An entry counts as one of Ask either by its kind or by a text laid out as prompt and answer.
it.each([{ kind: 'context_action' }, { text: 'Prompt: why?\n\nAnswer: so.' }] as const)(
  'hands an Ask entry over instead of pasting its question: %o',
  async (fields) => {
    given()
    given({ timestamp: 2, ...fields })
    expect(await regenerateLatestEntry({})).toEqual({ success: true, contextAction: true })
    expect([asked, history()[1]?.status]).toEqual([['hand 2 to Ask'], 'completed'])
  },
)

it('keeps an entry of Local mode on the device', async () => {
  // The run happens in cloud mode, so serviceMode changes, but processedOn must stay 'device'
  // because that keeps the entry from being synced.
  given({ processedOn: 'device', serviceMode: 'local', status: 'failed' })
  await regenerateHistoryEntry({ timestamp: 1 })
  expect(history()).toMatchObject([{ processedOn: 'device', serviceMode: 'cloud' }])
})

it('translates without a prompt, and otherwise rewrites with the own-key model', async () => {
  setProviderMode('bring-your-key')
  saveEnableGpt(true)
  vi.mocked(enhanceWithContext).mockResolvedValue('Rewritten.')
  given()
  const texts = []
  // The runs must follow one another: requested together for the same entry, they would share the
  // result of the first mode.
  for (const mode of ['fast', 'translate'] as const) {
    texts.push(await regenerateHistoryEntry({ timestamp: 1, mode, language: 'fr', replaceExisting: true }))
  }
  expect(texts).toMatchObject([{ text: 'Rewritten.' }, { text: 'New text.' }])
  expect(vi.mocked(transcribeAudio).mock.calls.map(([, options]) => options)).toMatchObject([
    { skipActivePrompt: false, languageOverride: 'fr', durationSeconds: 4 },
    { skipActivePrompt: true, languageOverride: 'fr' },
  ])
})
