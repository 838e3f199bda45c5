/*
 * Drives the recording session through its toggles and cancels, on fake timers and with a
 * simulated recorder, live service and processor. The session's calls end up in `log`,
 * `processed`, `history` and `onDisk`. The recorder and the live service do nothing by themselves:
 * a test plays their part by calling the callbacks kept in `recorded`, `dropClip` and
 * `liveOptions`. A stop request is answered at once with a toggle, so the session is entered again
 * before its own call returns. `isSilent` is not reset between tests, so a test that sets it has
 * to put it back.
 */
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../../testing/testPages'
import type { HistoryEntry } from '../../../shared/historyEntry'
import type { LiveSessionOptions } from '../../../shared/liveTranscription'
import type { RecordingOrigin } from '../../../shared/recordingState'
import type { AudioRecorder, RecorderStartOptions } from '../../audio/audioRecorder'
import type { StoppedRecording } from '../../hooks/useTranscriptionProcessor/dictationRun'
import { createDictationStore } from './dictationState'
import { createRecordingSession } from './recordingSession'

const MINUTE = 60_000

let page: TestPage
/** The session's outgoing calls, in order. */
let log: string[]
let processed: StoppedRecording[]
/**
 * What the processor returns. The session takes settled processing as the end of storing, so a
 * test that needs the clip to stay unstored replaces this with a promise that never settles.
 */
let processing: Promise<void>
let history: (HistoryEntry & { account?: string })[]
/**
 * One item for each start, in order. Its callbacks stay bound to that recording, even after
 * another one has started.
 */
let recorded: RecorderStartOptions[]
/**
 * Belongs to the latest live run only.
 */
let liveOptions: LiveSessionOptions
/** The pieces of the safety copy. */
let onDisk: unknown[]
/**
 * Set when the session drops a capture. Calling it plays the recorder handing back the cancelled
 * audio.
 */
let dropClip: ((clip: Blob) => void) | undefined
let session: ReturnType<typeof createRecordingSession>
let state: ReturnType<typeof createDictationStore>

const note = (event: string) => void log.push(event)

beforeEach(() => {
  // The durations and the duplicate check use `performance.now`, so that clock has to advance with
  // the fake timers too.
  vi.useFakeTimers({ now: 1_800_000_000_000 })
  log = []
  processed = []
  processing = Promise.resolve()
  history = []
  recorded = []
  onDisk = []
  dropClip = undefined
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('Audio', SilentAudio)
  page = openTestPage({
    desktopAPI: {
      // The main process responds to every stop request with a toggle event.
      setIsRecording: (value: boolean, { triggerSource = 'unknown' } = {}) => {
        // A request without a trigger source is logged as `unknown`, which is how a refused start
        // shows up.
        log.push(`asked to ${value ? 'start' : 'stop'}: ${triggerSource}`)
        session.handleToggle(value, 'transcription', { stopSource: triggerSource })
      },
      sendTranscriptionStatus: (status: string) => note(status),
      setAudioDucking: async () => ({ success: true }),
      logLiveTiming: () => {},
      contextSession: { reportStatus: ({ phase }: { phase: string }) => note(`Ask is ${phase}`) },
      localActions: { submitVoice: async (result: object) => note(`Local Ask gets ${JSON.stringify(result)}`) },
      audio: {
        saveAudio: async () => ({ success: true, path: '' }),
        // Notes only the run and the size, so tests give each piece a different size to tell them
        // apart.
        addUnfinished: ({ runId }: RecordingOrigin, piece: ArrayBuffer) => void onDisk.push([runId, piece.byteLength]),
        readUnfinished: async () => undefined,
        removeUnfinished: () => void onDisk.push('removed'),
      },
    },
  })
  // Tests that need another service mode overwrite this before they start a recording, or during
  // it to play a mode change.
  page.localStorage.setItem('vudedir-device-provider-mode', 'cloud')

  state = createDictationStore()
  session = createRecordingSession({
    state,
    recorder,
    live,
    processor: {
      expectRecording: () => {},
      process(recording) {
        processed.push(recording)
        return processing
      },
      cancel: (runId) => note(`text of ${runId} cancelled`),
      cancelEntry: () => {},
      hasActiveTranscription: () => false,
    },
    history: {
      getTranscriptionHistory: () => history,
      addTranscriptionToHistory: (entry, account) => history.push({ ...entry, account }),
      updateTranscriptionHistoryEntry: () => null,
      cancelTranscriptionHistoryEntry: () => null,
    },
    logAnalyticsEvent: () => {},
  })
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

class SilentAudio {
  currentTime = 0
  pause() {}
  play = async () => {}
}

let isSilent = false
const recorder: AudioRecorder = {
  async startRecording(options) {
    recorded.push(options)
  },
  // Resolves at once, so whatever waits for the tail goes on as soon as pending promises have run.
  async stopRecording({ liveCaptureTailMs } = {}) {
    log.push(`records on for ${liveCaptureTailMs ?? 'the usual time'}`)
  },
  cancelRecording({ onCancelledBlob } = {}) {
    dropClip = onCancelledBlob
  },
  // The peak is above the limit of 255 and the speech time is not whole, so the diagnostics must
  // show 255 and 3000.
  getSignalStats: () => ({ peak: 300, speechMs: 2999.6 }),
  isSilentRecording: () => isSilent,
  hasPendingCapture: () => false,
}

const live = {
  startLiveTranscriptionSession: (provider: string, options: LiveSessionOptions = {}) => {
    log.push(`${provider} hears ${options.runId}`)
    liveOptions = options
  },
  pushLiveTranscriptionPcmChunk: () => {},
  markLiveTranscriptionStopped: (runId: string) => note(`${runId} is stopped`),
  signalLiveTranscriptionAudioEnd: ({ runId }: { runId?: string } = {}) => note(`${runId} has all audio`),
  awaitLiveTranscriptionResult: () => Promise.reject(new Error('The processor waits for results.')),
  cancelLiveTranscriptionSession: ({ runId }: { runId?: string } = {}) => note(`run ${runId} cancelled`),
}

const start = (runId: string, mode: 'transcription' | 'prompt' = 'transcription') =>
  session.handleToggle(true, mode, { runId, startTapAt: Date.now(), triggerSource: 'hotkey' })
/**
 * The mode is fixed, even for a stopped question. For a stop, the session uses it only in the
 * duplicate check and in the raised event.
 */
const stop = (stopSource = 'hotkey') => session.handleToggle(false, 'transcription', { stopSource })
/**
 * The default size is enough for the history. A clip of 10,000 bytes is not.
 */
const clip = (bytes = 20_000) => new Blob([new Uint8Array(bytes)])

describe('a stopped recording', () => {
  it('reaches the processor with its own data, even if the next one has already started', async () => {
    start('first')
    await vi.advanceTimersByTimeAsync(5000)
    stop()
    await vi.advanceTimersByTimeAsync(100)
    start('second', 'prompt')
    // The first clip arrives while the second recording is running, so it must be described by the
    // facts captured at its own start and stop.
    recorded[0]?.onClip?.({ runId: 'first', audioBlob: clip(), wasOpened: true })

    expect(processed).toMatchObject([
      {
        runId: 'first',
        mode: 'transcription',
        liveProvider: 'soniox',
        serviceMode: 'cloud',
        snapshot: {
          liveRunId: 'first',
          stop_source: 'hotkey',
          recording_duration_ms: 5000,
          audio_peak_level: 255,
          audio_speech_ms: 3000,
          silent_hint: false,
        },
      },
    ])
    // Handing over the first clip must leave the state of the second recording alone.
    expect(state.get().isRecording).toBe(true)
  })

  it('signals the end of audio to its live run only after the tail', async () => {
    start('a')
    stop()
    await vi.advanceTimersByTimeAsync(0)
    // The session asks the recorder for the tail and reports `transcribing` in the same call. The
    // end of audio waits for the recorder's promise, so it comes last.
    expect(log).toEqual(['soniox hears a', 'a is stopped', 'records on for 300', 'transcribing', 'a has all audio'])
  })

  it("is kept in the original account's history after an account switch", async () => {
    start('a')
    stop()
    // The account changes between the stop and the clip. The session compares the namespace
    // captured at the start with the current one and does not process the clip.
    page.localStorage.setItem('vudedir-active-namespace', 'user-1')
    recorded[0]?.onClip?.({ runId: 'a', audioBlob: clip(), wasOpened: true })
    await vi.advanceTimersByTimeAsync(0)
    expect(processed).toEqual([])
    expect(history).toMatchObject([{ status: 'cancelled', audioTimestamp: Date.now(), account: 'anon' }])
    expect(state.get().isTranscribing).toBe(false)
  })

  it('is kept under its original service mode, and not sent anywhere, after a mode change', async () => {
    start('a')
    page.localStorage.setItem('vudedir-device-provider-mode', 'local')
    // The recording is still running, so it loses its live run and is marked. The mark, not the
    // current mode, later keeps the clip from the processor.
    session.followProviderMode()
    stop()
    recorded[0]?.onClip?.({ runId: 'a', audioBlob: clip(), wasOpened: true })
    await vi.advanceTimersByTimeAsync(0)
    expect(processed).toEqual([])
    expect(history).toMatchObject([{ status: 'cancelled', audioTimestamp: Date.now(), serviceMode: 'cloud' }])
    expect(log.at(-1)).toBe('cancelled-recoverable')
    expect(state.get().isTranscribing).toBe(false)
    expect(session.takeCancelledClip()).toBeDefined()
  })

  it('is still processed when the service mode changes after the stop', () => {
    start('a')
    stop()
    page.localStorage.setItem('vudedir-device-provider-mode', 'bring-your-key')
    // Has no effect, because only a running recording is tied to the current service mode.
    session.followProviderMode()
    recorded[0]?.onClip?.({ runId: 'a', audioBlob: clip(), wasOpened: true })
    expect(log).not.toContain('run a cancelled')
    expect(processed).toMatchObject([{ runId: 'a', liveProvider: 'soniox', serviceMode: 'cloud' }])
  })

  it('is never kept when it is a question to Ask in Local mode', async () => {
    page.localStorage.setItem('vudedir-device-provider-mode', 'local')
    session.handleToggle(true, 'prompt', { runId: 'a', localActionId: 'question' })
    page.localStorage.setItem('vudedir-device-provider-mode', 'cloud')
    // The mode change sends the clip down the path that normally keeps it. The local action id
    // alone prevents that, so the final status is `completed` and not `cancelled-recoverable`.
    session.followProviderMode()
    stop()
    recorded[0]?.onClip?.({ runId: 'a', audioBlob: clip(), wasOpened: true })
    await vi.advanceTimersByTimeAsync(0)
    expect([...processed, ...history]).toEqual([])
    expect(log).toContain('completed')
  })

  it('whose microphone never opened clears the busy state', async () => {
    start('a')
    stop()
    expect(state.get().isTranscribing).toBe(true)
    // Without an opened microphone there is no clip to keep. The session still has to cancel the
    // live run and end the busy state, or the button would go on showing processing.
    recorded[0]?.onClip?.({ runId: 'a', audioBlob: null, wasOpened: false })
    expect(state.get().isTranscribing).toBe(false)
    expect(log.slice(-2)).toEqual(['run a cancelled', 'completed'])
    expect(processed).toEqual([])
  })
})

it('warns and then stops after two minutes of silence', async () => {
  start('a')
  log = []
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(log).toEqual(['long-silence'])
  // Transcript activity ends the silence, and the count starts again from here.
  liveOptions.onTranscriptActivity?.({ detectedAt: Date.now(), isFinal: false, source: 'soniox-text' })
  expect(log).toEqual(['long-silence', 'turn-received'])

  log = []
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  // The stop logs further calls of its own, which do not matter here.
  expect(log.slice(0, 4)).toEqual([
    'long-silence',
    'silence-auto-stop-warning',
    'silence-auto-stopped',
    'asked to stop: auto_silence',
  ])
  expect(state.get().isRecording).toBe(false)
})

it('says so when it stops at the maximum duration', async () => {
  start('a')
  // Activity once a minute keeps the silence stop away. Nine minutes and the 45 seconds below add
  // up to the limit of 585,000 ms.
  for (let minute = 1; minute < 10; minute++) {
    await vi.advanceTimersByTimeAsync(MINUTE)
    liveOptions.onTranscriptActivity?.({ detectedAt: Date.now(), isFinal: false, source: 'soniox-text' })
  }
  expect(state.get().isRecording).toBe(true)
  log = []
  await vi.advanceTimersByTimeAsync(45_000)
  expect(log.slice(0, 2)).toEqual(['max-duration-auto-stopped', 'asked to stop: auto_max_duration'])
  expect(state.get().isRecording).toBe(false)
})

it('ignores the last "speech is going on" of a provider that never reports its end', async () => {
  start('a')
  await vi.advanceTimersByTimeAsync(5000)
  // No matching `active: false` ever follows. If this report counted as lasting speech, the
  // silence stop would never come.
  liveOptions.onProviderSpeechState?.({ active: true, detectedAt: Date.now() })
  log = []
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  expect(log).toContain('asked to stop: auto_silence')
  // The tail is shorter here than the 300 after the ordinary stop above.
  expect(log).toContain('records on for 80')
})

it('does not take a clock that is set forward for silence', async () => {
  start('a')
  log = []
  // The jump itself fires no timers. The two seconds after it let the silence check run, and a
  // check based on the wall clock would then see an hour of silence.
  vi.setSystemTime(Date.now() + 60 * MINUTE)
  await vi.advanceTimersByTimeAsync(2000)
  expect(log).toEqual([])
})

it('stops early enough for its live session to finish, even during speech', async () => {
  start('a')
  // Speech reported every second rules out the silence stop, so only the maximum duration can end
  // this recording.
  const speech = setInterval(() => liveOptions.onProviderSpeechState?.({ active: true, detectedAt: Date.now() }), 1000)
  onTestFinished(() => clearInterval(speech))
  // One millisecond before the limit, to pin down the exact moment of the stop.
  await vi.advanceTimersByTimeAsync(585_000 - 1)
  expect(state.get().isRecording).toBe(true)
  await vi.advanceTimersByTimeAsync(1)
  expect(state.get().isRecording).toBe(false)
  expect(log).toContain('asked to stop: auto_max_duration')
})

describe('a cancel', () => {
  it('of a recording keeps its audio in the history', async () => {
    start('a')
    session.handleCancel({ source: 'cancel-hotkey' })
    // The audio comes back only after the cancel has been handled, so the status below is sent
    // before anything is stored.
    dropClip?.(clip())
    await vi.advanceTimersByTimeAsync(0)
    expect(log).toEqual(['soniox hears a', 'run a cancelled', 'asked to stop: user_cancel', 'cancelled-recoverable'])
    expect(history).toMatchObject([{ status: 'cancelled', error: 'CANCELLED', audioTimestamp: Date.now() }])
  })

  it.each([
    ['a very short recording', 10_000, false],
    ['silence', 20_000, true],
  ])('of %s stores nothing', async (_name, bytes, silent) => {
    // Has to be set before the cancel, because the session reads the silence when the resulting
    // stop arrives.
    isSilent = silent
    start('a')
    session.handleCancel({ source: 'cancel-hotkey' })
    dropClip?.(clip(bytes))
    await vi.advanceTimersByTimeAsync(0)
    isSilent = false
    expect(history).toEqual([])
  })

  it('can be undone once, until the next recording', async () => {
    const cancelOne = () => {
      start('a')
      session.handleCancel({ source: 'cancel-hotkey' })
      // At 9000 bytes the clip is too short for the history, but it can still be taken back.
      dropClip?.(clip(9000))
    }
    cancelOne()
    expect(session.takeCancelledClip()?.audioBlob.size).toBe(9000)
    expect(session.takeCancelledClip()).toBeUndefined()
    await vi.advanceTimersByTimeAsync(300)
    cancelOne()
    await vi.advanceTimersByTimeAsync(300)
    // A new start forgets the cancelled clip, even though nobody has taken it.
    start('b')
    expect(session.takeCancelledClip()).toBeUndefined()
  })

  it('also stops the processing of a very quiet own-key recording', () => {
    page.localStorage.setItem('vudedir-device-provider-mode', 'bring-your-key')
    // Without this flag the start would be refused, as no API key is set.
    window.isVudedirOnboardingActive = true
    isSilent = true
    start('a')
    stop()
    recorded[0]?.onClip?.({ runId: 'a', audioBlob: clip(), wasOpened: true })
    // The session noted the silence at the stop, so the reset does not change this recording.
    isSilent = false
    session.handleCancel({ source: 'microphone-ui' })
    expect(log).toContain('text of a cancelled')
  })

  it("of a question ends the Ask window's wait", () => {
    session.handleToggle(true, 'prompt', { runId: 'a' })
    session.handleCancel({ source: 'cancel-hotkey' })
    expect(log).toContain('Ask is idle')
  })

  it('during processing is accepted only from the floating button or its notice', () => {
    start('a')
    stop()
    log = []
    session.handleCancel({ source: 'cancel-hotkey' })
    expect(log).toEqual([])
    session.handleCancel({ source: 'microphone-ui' })
    // The first cancel has already marked the recording, so the second adds nothing to the log. No
    // stop is requested either, because the recording has ended.
    session.handleCancel({ source: 'microphone-ui' })
    expect(log).toEqual(['run a cancelled', 'text of a cancelled', 'cancelled-recoverable'])
  })
})

it('keeps a copy on disk from the first speech until the clip is stored', async () => {
  // If the processing settled, the session would take the clip as stored and remove the copy too
  // early.
  processing = new Promise(() => {})
  isSilent = true
  start('a')
  await recorded[0]?.onClipPiece?.(clip(10))
  isSilent = false
  // The first piece was held back during the silence. It is now written together with this one, as
  // 10 + 5 = 15 bytes.
  await recorded[0]?.onClipPiece?.(clip(5))
  await recorded[0]?.onClipPiece?.(clip(7))
  stop()
  // This piece is still being handled when the whole clip is handed over, and it is not written
  // any more.
  const lastPiece = recorded[0]?.onClipPiece?.(clip(3))
  recorded[0]?.onClip?.({ runId: 'a', audioBlob: clip(), wasOpened: true })
  await lastPiece
  expect(onDisk).toEqual([
    ['a', 15],
    ['a', 7],
  ])
  processed[0]?.onStored?.()
  await expect.poll(() => onDisk).toEqual([['a', 15], ['a', 7], 'removed'])
})

it('keeps the copy of a cancelled recording until its clip is stored, because an exit does not wait long', async () => {
  const saveAudio = vi.spyOn(window.desktopAPI.audio, 'saveAudio')
  // Storing takes five seconds of fake time, so the copy must still exist after four and be gone
  // after six.
  saveAudio.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 5000, { success: true, path: '' })))
  start('a')
  await recorded[0]?.onClipPiece?.(clip(5))
  session.handleCancel({ source: 'application-exit' })
  dropClip?.(clip())
  await vi.advanceTimersByTimeAsync(4000)
  expect(onDisk).toEqual([['a', 5]])
  await vi.advanceTimersByTimeAsync(2000)
  expect(onDisk).toEqual([['a', 5], 'removed'])
})

it('refuses a dictation when the API key is missing', () => {
  page.localStorage.setItem('vudedir-device-provider-mode', 'bring-your-key')
  start('a')
  // The refusal comes before the state changes, so the stop that answers this request finds
  // nothing to end.
  expect(log).toEqual(['asked to stop: unknown', 'missing-api-key'])
  expect(state.get()).toMatchObject({ isRecording: false, isApiKeyDialogOpen: true })
  expect(recorded).toEqual([])
})

it('ignores a duplicate toggle, but not a later one', async () => {
  start('a')
  stop()
  page.raised.length = 0
  // The session returns before it raises its event, so other listeners do not see the duplicate.
  stop()
  expect(page.raised).toEqual([])
  // Exactly 300 ms is already outside the window. The event is raised again, although there is no
  // recording left to stop.
  await vi.advanceTimersByTimeAsync(300)
  stop()
  expect(page.raised).toEqual([['vudedir:toggle-recording', { isRecording: false, mode: 'transcription' }]])
})

it('stops a recording that started before the page loaded, and then resets the Ask window', async () => {
  // The main process reports a recording, but this session has not started one.
  window.desktopAPI.getIsRecording = async () => true
  await session.begin()
  expect(log).toEqual(['asked to stop: page_loaded', 'Ask is idle'])
})

describe('a question to Ask in Local mode', () => {
  beforeEach(() => {
    page.localStorage.setItem('vudedir-device-provider-mode', 'local')
    session.handleToggle(true, 'prompt', { runId: 'a', localActionId: 'question' })
    // Removes the entry of the live run that the start has just logged.
    log = []
  })

  it('is discarded silently, only by its own id, and the next one can follow at once', () => {
    // An id that does not match must not fall through to an ordinary cancel, which would end the
    // current question.
    session.handleCancel({ source: 'local-actions', localActionId: 'earlier' })
    expect([state.get().isRecording, log]).toEqual([true, []])

    session.handleCancel({ source: 'local-actions', localActionId: 'question' })
    // The stop that follows a discard finds no running recording, so it adds nothing to the log.
    session.handleToggle(false, 'prompt', { localActionId: 'question' })
    // Ask asked for the discard itself, so no cancelled voice result is sent back to it.
    expect(log).toEqual(['run a cancelled', 'completed'])
    expect(state.get()).toMatchObject({ isRecording: false, isTranscribing: false })

    session.handleToggle(true, 'prompt', { runId: 'b', localActionId: 'next' })
    expect(log.at(-1)).toBe('local hears b')
  })

  it('that the user cancels is reported to Ask, and not offered for recovery', () => {
    session.handleCancel({ source: 'cancel-hotkey' })
    // The local action id decides both: the result goes to Local Ask under that id, and the status
    // does not offer recovery.
    expect(log.slice(-2)).toEqual(['Local Ask gets {"voiceId":"question","cancelled":true}', 'cancelled'])
  })
})
