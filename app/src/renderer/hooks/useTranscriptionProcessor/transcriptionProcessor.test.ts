/*
 * Drives the dictation processor from a stopped recording to the paste, with stubbed services, a
 * test page and fake time. A test starts a run with `dictate`, settles its live result through
 * `hear` or `fail`, and compares the pasted texts, the statuses and the history. These records are
 * shared variables that are set afresh before each test, so tests may change them freely.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../../testing/testPages'
import { getStorageNamespace, setStorageNamespace } from '../../../services/settings/storageNamespace'
import { createError } from '../../../shared/errors'
import type { HistoryEntry } from '../../../shared/historyEntry'
import type { LiveResult } from '../../../shared/liveTranscription'
import type { StoppedRecording, TranscriptionServices } from './dictationRun'
import { createTranscriptionProcessor } from './transcriptionProcessor'

const NOW = 1_800_000_000_000

let page: TestPage
let history: HistoryEntry[]
let pasted: string[]
let statuses: unknown[]
let isTranscribing: boolean
/** The live results by run id, resolved by the tests. */
let live: Map<string, ReturnType<typeof openResult>>
let services: TranscriptionServices
let insertTextAndWait: (text: string) => Promise<boolean>
let saveAudio: () => Promise<{ success: boolean; error?: string }>
let tellPower: (event: object, state: 'suspend' | 'resume') => void
let processor: ReturnType<typeof createTranscriptionProcessor>

beforeEach(() => {
  // The clock stands still until a test moves it, so dictations started without an advance in
  // between see the same time.
  vi.useFakeTimers({ now: NOW })
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {})
  history = []
  pasted = []
  statuses = []
  isTranscribing = true
  live = new Map()
  // `push` returns the new length, which is at least 1, so the stub reports a successful paste.
  insertTextAndWait = async (text) => Boolean(pasted.push(text))
  saveAudio = async () => ({ success: true })
  page = openTestPage({
    desktopAPI: {
      // Looks the function up at call time, which lets a test replace `insertTextAndWait` after
      // the page was opened. `saveAudio` works the same way.
      insertTextAndWait: (text: string) => insertTextAndWait(text),
      // A status without details is recorded as a plain string, one with details as an array; the
      // expected lists below rely on this.
      sendTranscriptionStatus: (...status: unknown[]) => statuses.push(status.length > 1 ? status : status[0]),
      logLiveTiming: () => {},
      onSystemPowerEvent: (listener: typeof tellPower) => {
        // Keeps the listener so that tests can play a suspend or resume event.
        tellPower = listener
        return () => {}
      },
      audio: { saveAudio: () => saveAudio() },
    },
  })
  // Entries are found by timestamp and changed in place; null means that there is no such entry.
  // Two entries with equal timestamps could not be told apart, as the first would be changed for
  // both.
  const change = (timestamp: number, changes: Partial<HistoryEntry>) => {
    const entry = history.find((each) => each.timestamp === timestamp)
    return entry ? Object.assign(entry, changes) : null
  }
  services = {
    // The result is created on demand, so it does not matter whether the processor asks for it or
    // the test settles it first.
    awaitLiveTranscriptionResult: ({ runId }) => resultOf(runId).promise,
    transcribeAudio: async () => 'from the clip',
    analyzeAudioContent: async () => ({ hasSpeech: true, durationSeconds: 3 }),
    translateText: async (text, language) => ({ text: `${text} in ${language}` }),
    cleanUpText: async (text) => ({ text, latencyMs: 1 }),
    history: {
      getTranscriptionHistory: () => history,
      // Stores a copy, so later changes to the processor's own object do not show up here; only
      // the update and cancel functions alter the history.
      addTranscriptionToHistory: (entry) => history.push({ ...entry }),
      updateTranscriptionHistoryEntry: change,
      cancelTranscriptionHistoryEntry: (timestamp) => change(timestamp, { status: 'cancelled', error: 'CANCELLED' }),
    },
    logAnalyticsEvent: () => {},
  }
  restartProcessor()
})

/** Creates a processor with the current `services`. */
function restartProcessor() {
  // Tests that put another function directly on `services` call this afterwards, so that the
  // processor is created with it.
  processor = createTranscriptionProcessor(services, {
    endTranscribing: () => {
      isTranscribing = false
    },
    // The dialog is recorded among the statuses, so an unexpected one breaks their comparison.
    showApiKeyDialog: () => statuses.push('dialog'),
  })
}

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

function openResult() {
  // The placeholders satisfy the type checker; the promise executor runs synchronously and
  // replaces both before the function returns.
  let resolve: (result: LiveResult) => void = () => {}
  let reject: (error: unknown) => void = () => {}
  const promise = new Promise<LiveResult>((...settlers) => {
    ;[resolve, reject] = settlers
  })
  return { promise, resolve, reject }
}

function resultOf(runId: string) {
  const result = live.get(runId) ?? openResult()
  live.set(runId, result)
  return result
}

const hear = (runId: string, text: string) =>
  resultOf(runId).resolve({ text, languageCode: 'en', metrics: { sessionId: runId } as LiveResult['metrics'] })

/**
 * The code is both the message and the `code` property of the error.
 */
const fail = (runId: string, code: string) => resultOf(runId).reject(Object.assign(new Error(code), { code }))

/** Processes a dictation that has just stopped, in Cloud mode by default. */
function dictate(runId: string, facts: Partial<StoppedRecording> = {}) {
  // The stored mode is set to the recording's own service mode, so that the two agree.
  page.localStorage.setItem('vudedir-device-provider-mode', facts.serviceMode ?? 'cloud')
  // The run is announced under the same id before it is processed. `facts` is spread last below
  // and overrides any default.
  processor.expectRecording(runId)
  return processor.process({
    runId,
    mode: 'transcription',
    liveProvider: 'soniox',
    serviceMode: 'cloud',
    storageNamespace: 'anon',
    snapshot: {},
    audioBlob: new Blob([new Uint8Array(2048)]),
    ...facts,
  })
}

it('leaves no entry after an accidental press, but keeps a text that was spoken very softly', async () => {
  // The hint and an empty text together leave no entry. Without the hint, an empty text is stored
  // as a failed entry, as the test for silence further down shows.
  const accident = dictate('a', { snapshot: { silent_hint: true } })
  hear('a', '')
  await accident
  expect([history, statuses.at(-2)]).toEqual([[], 'no-speech'])
  const whisper = dictate('b', { snapshot: { silent_hint: true } })
  // The same hint with a text behind it must not discard the dictation.
  hear('b', 'Good night.')
  await whisper
  expect(history).toMatchObject([{ text: 'Good night.', status: 'completed', audioTimestamp: NOW }])
})

it('reports a full disk, on which a failed dictation depends on a retry', async () => {
  // The first dictation succeeds, so its lost audio is only noted after the completion. The second
  // fails and would need its audio for a retry, which gives the other status.
  saveAudio = async () => ({ success: false, error: 'ENOSPC: no space left on device, write' })
  const done = dictate('a')
  hear('a', 'Good morning.')
  await done
  services.transcribeAudio = () => Promise.reject(new Error('offline'))
  restartProcessor()
  // Gives the second entry its own timestamp.
  vi.setSystemTime(NOW + 1)
  // Without a live provider the clip goes straight to the batch service, which rejects here.
  await dictate('b', { liveProvider: null })
  expect(statuses).toEqual(['transcribing', 'completed', 'disk-full', 'transcribing', 'disk-full-retry'].map(withMode))
  expect(history).toMatchObject([{ status: 'completed' }, { status: 'failed', audioTimestamp: NOW + 1 }])
})

/**
 * Adds the details that come with a transcribing status, so that expected lists can stay plain
 * words. The use above its declaration works because test bodies run after the module was
 * evaluated.
 */
const withMode = (status: string) => (status === 'transcribing' ? [status, { recordingMode: 'transcription' }] : status)

describe('a live dictation', () => {
  it('is pasted and stored in the history', async () => {
    const done = dictate('a')
    hear('a', ' Good morning. ')
    await done
    // The pasted text is trimmed and gets one trailing space, so that the next dictation does not
    // stick to it; the history holds the text without that space.
    expect(pasted).toEqual(['Good morning. '])
    expect(history).toMatchObject([
      { timestamp: NOW, audioTimestamp: NOW, text: 'Good morning.', status: 'completed', serviceMode: 'cloud' },
    ])
    expect(statuses).toEqual([['transcribing', { recordingMode: 'transcription' }], 'completed'])
    expect(isTranscribing).toBe(false)
  })

  it('is pasted without waiting for its audio to be saved', async () => {
    // This save never settles, so the test does not await the dictation. Advancing by 0 ms is
    // enough to run the pending promise steps.
    saveAudio = () => new Promise(() => {})
    void dictate('a')
    hear('a', 'Hello')
    await vi.advanceTimersByTimeAsync(0)
    expect(pasted).toEqual(['Hello '])
  })

  it('is translated when a target language is set', async () => {
    // The prefix matches the `anon` namespace that `dictate` gives the recording.
    page.localStorage.setItem('anon::whisper_language', 'de')
    const done = dictate('a')
    hear('a', 'Hello')
    await done
    expect(pasted).toEqual(['Hello in de '])
  })
})

describe('a transcript that needs a cleanup', () => {
  // The cancel test below sets neither a prompt nor `enable_gpt`, and this text still reaches the
  // cleanup there.
  const heard = 'first of all we should buy bread and milk and then we should ring the others'

  it('is cleaned up in the cloud with the chosen prompt', async () => {
    const prompt = { id: '1', name: 'Polite', content: 'Be polite.', isActive: true, isVisible: true }
    page.localStorage.setItem('anon::prompts', JSON.stringify([prompt]))
    page.localStorage.setItem('anon::enable_gpt', 'true')
    const cleanUpText = vi.spyOn(services, 'cleanUpText').mockResolvedValue({ text: 'Please buy bread.', latencyMs: 1 })
    restartProcessor()
    const done = dictate('a')
    hear('a', heard)
    await done
    expect(pasted).toEqual(['Please buy bread. '])
    expect(cleanUpText.mock.calls).toMatchObject([[heard, { prompt: 'Be polite.', promptName: 'Polite' }]])
  })

  it('is pasted unchanged when the cleanup fails', async () => {
    // Stands for a cleanup that took too long; the words that were heard must survive it.
    services.cleanUpText = () => Promise.reject(new DOMException('Too late', 'TimeoutError'))
    restartProcessor()
    const done = dictate('a')
    hear('a', heard)
    await done
    expect(pasted).toEqual([`${heard} `])
  })

  it('can be cancelled during the cleanup', async () => {
    // This cleanup can end only through its signal, so the test finishes only if the cancel
    // reaches the service.
    services.cleanUpText = (_text, { signal } = {}) =>
      new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason)))
    restartProcessor()
    const done = dictate('a')
    hear('a', heard)
    // Lets the run get as far as the cleanup before it is cancelled.
    await vi.advanceTimersByTimeAsync(1)
    processor.cancel('a')
    await done
    expect(pasted).toEqual([])
    expect(history).toMatchObject([{ status: 'cancelled' }])
  })
})

describe('several dictations', () => {
  it('are pasted in the order they were spoken, and only the newest sends statuses', async () => {
    const first = dictate('a')
    const second = dictate('b')
    hear('b', 'two')
    // One millisecond short of the 15 seconds that a finished dictation waits for an earlier one.
    await vi.advanceTimersByTimeAsync(14_999)
    expect(pasted).toEqual([])
    // Drops the statuses sent so far; the one that remains belongs to the second dictation, as the
    // first is no longer the newest.
    statuses = []
    hear('a', 'one')
    await Promise.all([first, second])
    expect(pasted).toEqual(['one ', 'two '])
    expect(statuses).toEqual(['completed'])
  })

  it('wait only once for one that is stuck', async () => {
    void dictate('a')
    const second = dictate('b')
    hear('b', 'two')
    // At 15 seconds the second stops waiting, although the first is still open.
    await vi.advanceTimersByTimeAsync(15_000)
    await second
    expect(pasted).toEqual(['two '])
    const third = dictate('c')
    hear('c', 'three')
    // No time passes here: the third must not wait another 15 seconds for the same stuck
    // dictation.
    await vi.advanceTimersByTimeAsync(0)
    await third
    expect(pasted).toEqual(['two ', 'three '])
  })

  // Each row holds the cancelled index, the text still pasted, the final states and the statuses
  // sent at once. Cancelling the newest reports completed immediately; cancelling the older one
  // reports nothing, because only the newest sends statuses.
  it.each([
    [0, 'two ', ['cancelled', 'completed'], []],
    [1, 'one ', ['completed', 'cancelled'], ['completed']],
  ])('continue when entry %i is cancelled in the history', async (index, text, outcomes, told) => {
    const first = dictate('a')
    // Lets the first entry be stored and separates the two timestamps, by which the history stub
    // finds its entries.
    await vi.advanceTimersByTimeAsync(1)
    const second = dictate('b')
    await vi.advanceTimersByTimeAsync(1)
    statuses = []
    processor.cancelEntry(history[index] as HistoryEntry)
    expect(statuses).toEqual(told)
    hear('a', 'one')
    hear('b', 'two')
    await Promise.all([first, second])
    expect(pasted).toEqual([text])
    expect(history.map(({ status }) => status)).toEqual(outcomes)
  })

  it('never paste one that is cancelled while it waits for its turn', async () => {
    const first = dictate('a')
    await vi.advanceTimersByTimeAsync(1)
    const second = dictate('b')
    hear('b', 'two')
    await vi.advanceTimersByTimeAsync(1)
    processor.cancel('b')
    await vi.advanceTimersByTimeAsync(1)
    // The cancelled entry changes at once, while the first is still pending and before the
    // second's turn has come.
    expect(history.map(({ status }) => status)).toEqual(['pending', 'cancelled'])
    hear('a', 'one')
    await Promise.all([first, second])
    expect(pasted).toEqual(['one '])
    expect(history.map(({ status }) => status)).toEqual(['completed', 'cancelled'])
  })

  it('continue when the newest is cancelled', async () => {
    const first = dictate('a')
    await vi.advanceTimersByTimeAsync(1)
    const second = dictate('b')
    await vi.advanceTimersByTimeAsync(0)
    processor.cancel('b')
    // A live run that rejects after the cancel must neither turn the entry into a failed one nor
    // start a batch run that pastes.
    fail('b', 'soniox-live-cancelled')
    hear('a', 'one')
    await Promise.all([first, second])
    expect(pasted).toEqual(['one '])
    expect(history.map(({ status }) => status)).toEqual(['completed', 'cancelled'])
    expect(processor.hasActiveTranscription()).toBe(false)
  })
})

it('can be cancelled while the cloud is not responding', async () => {
  // The batch request never settles, so awaiting the dictation below succeeds only if the cancel
  // ends the wait.
  services.transcribeAudio = () => new Promise(() => {})
  restartProcessor()
  const done = dictate('a')
  fail('a', 'live-connect-timeout')
  await vi.advanceTimersByTimeAsync(0)
  processor.cancel('a')
  await done
  expect(history).toMatchObject([{ status: 'cancelled' }])
})

it('uploads nothing and sends no status after a cancel during the speech check', async () => {
  const transcribeAudio = vi.spyOn(services, 'transcribeAudio')
  restartProcessor()
  const done = dictate('a', { serviceMode: 'bring-your-key', liveProvider: null })
  // Called in the same tick as the start, so the speech check cannot have finished yet.
  processor.cancel('a')
  await done
  expect(transcribeAudio).not.toHaveBeenCalled()
  expect(statuses).toEqual([])
  // The entry and its audio are kept although nothing was transcribed.
  expect(history).toMatchObject([{ status: 'cancelled', audioTimestamp: NOW }])
})

it('can no longer be cancelled once the paste is requested', async () => {
  // The paste stays open forever, which shows that transcribing is declared over when the paste is
  // requested and not when it is done.
  insertTextAndWait = () => new Promise(() => {})
  void dictate('a')
  hear('a', 'Hello')
  await vi.advanceTimersByTimeAsync(0)
  expect(isTranscribing).toBe(false)
})

it('falls back to batch transcription when the live run fails', async () => {
  const done = dictate('a')
  fail('a', 'live-connect-timeout')
  await done
  expect(pasted).toEqual(['from the clip '])
})

it('transcribes the clip again when AssemblyAI hallucinates', async () => {
  const done = dictate('a', { liveProvider: 'assemblyai' })
  // This sentence is enough for the recheck to distrust the live text, so the text of the clip is
  // pasted in its place.
  hear('a', 'Thank you for watching.')
  await done
  expect(pasted).toEqual(['from the clip '])
})

it('uses the live text when the microphone was lost', async () => {
  const done = dictate('a', { audioBlob: null })
  hear('a', 'said before')
  await done
  expect(pasted).toEqual(['said before '])
  // There is no audio to refer to, hence the null, yet the dictation counts as completed.
  expect(history).toMatchObject([{ audioTimestamp: null, status: 'completed' }])
})

it('keeps the text in the history when it could not be pasted', async () => {
  // False reports a failed paste; the entry is completed all the same, because its text was
  // obtained.
  insertTextAndWait = async () => false
  const done = dictate('a')
  hear('a', 'Hello')
  await done
  expect(history).toMatchObject([{ text: 'Hello', status: 'completed' }])
})

describe('a text that comes too late', () => {
  // Makes the batch service give this answer. The tests that use it fail the live run first, as
  // that is what leads to the batch service.
  const waitFor = (answer: Promise<string>) => {
    services.transcribeAudio = () => answer
    restartProcessor()
  }

  it('is kept in the history instead of pasted, and the user is told', async () => {
    let answer = (_: string) => {}
    waitFor(new Promise((resolve) => (answer = resolve)))
    const done = dictate('a')
    fail('a', 'live-connect-timeout')
    // The limit for this small clip lies between 59 and 61 seconds: nothing is announced at 59,
    // and the delay has been reported by 61.
    await vi.advanceTimersByTimeAsync(59_000)
    expect(statuses).toEqual([['transcribing', { recordingMode: 'transcription' }]])
    await vi.advanceTimersByTimeAsync(2000)
    expect(statuses.slice(1)).toEqual(['delayed'])
    answer('at last')
    await done
    expect(pasted).toEqual([])
    expect(history).toMatchObject([{ text: 'at last', status: 'completed' }])
    // The late text is announced before the completion, so the user learns why nothing was pasted.
    expect(statuses.slice(2)).toEqual(['late-text', 'completed'])
  })

  it('is not announced while a text that came in time is being pasted', async () => {
    // The answer comes at 59.9 seconds and the paste lasts until 60.9, so the limit passes in the
    // middle of the paste and must not be announced.
    waitFor(new Promise((resolve) => setTimeout(resolve, 59_900, 'just in time')))
    // The last argument is evaluated at once, so the text is recorded when the paste is requested
    // and only the confirmation comes a second later.
    insertTextAndWait = (text) => new Promise((resolve) => setTimeout(resolve, 1000, pasted.push(text) > 0))
    const done = dictate('a')
    fail('a', 'live-connect-timeout')
    await vi.advanceTimersByTimeAsync(61_000)
    await done
    expect(pasted).toEqual(['just in time '])
    expect(statuses.slice(1)).toEqual(['completed'])
  })

  it('is still pasted if the recording was long', async () => {
    waitFor(new Promise((resolve) => setTimeout(resolve, 100_000, 'a long text')))
    // Only the size of the clip differs from the cases above, so 100 seconds, too late for 2048
    // bytes, is still in time for 2,000,000.
    const done = dictate('a', { audioBlob: new Blob([new Uint8Array(2_000_000)]) })
    fail('a', 'live-connect-timeout')
    await vi.advanceTimersByTimeAsync(100_000)
    await done
    expect(pasted).toEqual(['a long text '])
  })

  it('is still pasted in Local mode', async () => {
    const done = dictate('a', { serviceMode: 'local', liveProvider: 'local' })
    // Ten minutes pass without a delayed status, as Local mode has no such limit.
    await vi.advanceTimersByTimeAsync(600_000)
    hear('a', 'From a slow computer.')
    await done
    expect(pasted).toEqual(['From a slow computer. '])
    expect(statuses.slice(1)).toEqual(['completed'])
  })

  it('is not pasted after the computer was asleep', async () => {
    const done = dictate('a')
    await vi.advanceTimersByTimeAsync(0)
    // Moves the clock by an hour without firing timers, much as sleep does, so the lateness has to
    // be noticed from the time itself.
    vi.setSystemTime(NOW + 3_600_000)
    hear('a', 'from an hour ago')
    await done
    expect(pasted).toEqual([])
  })

  it('is not pasted in Local mode either after the computer was asleep', async () => {
    const done = dictate('a', { serviceMode: 'local', liveProvider: 'local' })
    // The clock does not move here; the power events alone must mark the text as late, since Local
    // mode accepts slow answers.
    tellPower({}, 'suspend')
    tellPower({}, 'resume')
    hear('a', 'from an hour ago')
    await done
    expect(pasted).toEqual([])
    expect(statuses.slice(1)).toEqual(['late-text', 'completed'])
  })
})

describe('the user is notified when', () => {
  it('nothing was said', async () => {
    const done = dictate('a')
    // A text of spaces counts as silence. With no silence hint in the snapshot, a failed entry is
    // kept.
    hear('a', ' ')
    await done
    expect(statuses.slice(1)).toEqual(['no-speech', 'completed'])
    expect(history).toMatchObject([{ status: 'failed', error: 'NO_SPEECH_DETECTED' }])
  })

  it('the microphone failed and there is neither a clip nor live text', async () => {
    const done = dictate('a', { audioBlob: null })
    hear('a', '')
    await done
    expect(statuses.slice(1)).toEqual(['mic-error'])
  })

  it('an own-key transcription fails', async () => {
    // `as const` keeps the literal types that the recording's fields demand.
    const own = { serviceMode: 'bring-your-key', liveProvider: null } as const
    services.transcribeAudio = () => Promise.reject(createError('server_error', '500'))
    restartProcessor()
    await dictate('a', own)
    // The status carries the entry's timestamp, which tells what is to be regenerated.
    expect(statuses.slice(1)).toEqual([['regenerate-needed', { kind: 'other', timestamp: NOW }]])
    expect(history).toMatchObject([{ status: 'failed', error: 'server_error' }])
  })
})

it('writes to the history of the account that made the recording', async () => {
  // These spies still call the stubs, so the history is filled as usual.
  const add = vi.spyOn(services.history, 'addTranscriptionToHistory')
  const update = vi.spyOn(services.history, 'updateTranscriptionHistoryEntry')
  const done = dictate('a', { storageNamespace: 'user-1' })
  hear('a', 'Hello')
  await done
  // The namespace is the second argument when an entry is added and the third when it is updated.
  expect([add.mock.lastCall?.[1], update.mock.lastCall?.[2]]).toEqual(['user-1', 'user-1'])
})

it.each([
  ['arrives', () => hear('a', 'Hello')],
  ['fails', () => fail('a', 'live-connect-timeout')],
])('is neither pasted nor uploaded when its live result %s after an account switch', async (_outcome, end) => {
  const transcribeAudio = vi.spyOn(services, 'transcribeAudio')
  restartProcessor()
  setStorageNamespace('speaker')
  // The recording remembers the account that is current now; the switch comes while its live
  // result is still open.
  const done = dictate('a', { storageNamespace: getStorageNamespace() })
  await vi.advanceTimersByTimeAsync(0)
  setStorageNamespace('next')
  end()
  await done
  // The namespace outlives a test, so it is reset before the assertions, where a failure would
  // skip the reset.
  setStorageNamespace(null)
  expect(pasted).toEqual([])
  expect(transcribeAudio).not.toHaveBeenCalled()
  expect(history).toMatchObject([{ status: 'cancelled', audioTimestamp: NOW }])
  expect(statuses.at(-1)).toBe('completed')
})

it('does not touch an entry that the user has regenerated', async () => {
  const done = dictate('a')
  await vi.advanceTimersByTimeAsync(0)
  // Imitates a regeneration that took over the entry. The old run must leave even the pending
  // state alone, since the entry is no longer its own.
  Object.assign(history[0] as HistoryEntry, { regenerationStartedAt: NOW, text: 'new' })
  hear('a', 'old')
  await done
  expect(pasted).toEqual([])
  expect(history).toMatchObject([{ text: 'new', status: 'pending' }])
})

// In the last row the text arrives after the cancel, and the cancel must win.
it.each([
  ['heard', () => hear('a', 'Why?'), { command: 'Why?', speechLanguage: 'auto' }],
  ['failed', () => fail('a', 'local-asr-failed'), { error: true }],
  ['cancelled', () => [processor.cancel('a'), hear('a', 'Why?')], { cancelled: true }],
])('passes a question in Local mode to Ask, and neither pastes nor stores it: %s', async (_outcome, end, expected) => {
  const submitVoice = vi.fn(async () => {})
  // Adds the local actions to the page that was opened before the test.
  Object.assign(window.desktopAPI, { localActions: { submitVoice } })
  // The id in the snapshot must come back as the `voiceId` of the one submission.
  const done = dictate('a', { mode: 'prompt', serviceMode: 'local', snapshot: { localActionId: 'question' } })
  end()
  await done
  expect(submitVoice).toHaveBeenCalledExactlyOnceWith({ voiceId: 'question', ...expected })
  // Completed is the only status: unlike a dictation, this question sends no transcribing status
  // first.
  expect(statuses).toEqual(['completed'])
  expect([...pasted, ...history]).toEqual([])
})
