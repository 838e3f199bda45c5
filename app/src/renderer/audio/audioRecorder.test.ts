/*
 * Runs the recorder against a fake browser and a fake clock, so that the tests can state to the
 * millisecond when a callback arrives. `createTestBrowser` provides the microphone, the chunks and
 * the clip, and `follow` turns a recording's callbacks into lines such as `a ready at 180` in the
 * `told` array. Comparing that array checks content, order and time together. Starts and stops are
 * often launched with `void` instead of awaited, because their waits end only when the test itself
 * advances the clock.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import { createAudioRecorder, type RecorderStartOptions } from './audioRecorder'
import type { browserCapture } from './capture'

/** A fake browser whose microphone records "sound" and sends a chunk every 90 ms. */
function createTestBrowser() {
  // The recorder is handed this very object, so a test can still replace a member before it calls
  // `startRecording`.
  const browser = {
    acquireMicrophoneStream: vi.fn(async () => ({ stream: {}, warmStream: false })),
    releaseMicrophoneStream: vi.fn(),
    startLevelAnalysis: async () => ({ warmContext: true, stop: async () => {} }),
    startLivePcmCapture: async (_stream: unknown, onChunk: (chunk: ArrayBuffer) => void) => {
      const timer = setInterval(() => onChunk(new ArrayBuffer(2)), 90)
      return async () => clearInterval(timer)
    },
    startMediaRecording: vi.fn(() => {
      let end = (_clip: Blob | null) => {}
      const clip = new Promise<Blob | null>((resolve) => {
        end = resolve
      })
      // The promise executor has already run here, so `end` is the real resolver and no longer the
      // empty placeholder. Calling `end` directly simulates a recorder that finishes without being
      // asked to.
      return { clip, end, stop: () => end(new Blob(['sound'])), isUnplugged: () => true }
    }),
  }
  return { browser, recorder: createAudioRecorder(browser as unknown as typeof browserCapture) }
}

const setIsRecording = vi.fn()
const sendTranscriptionStatus = vi.fn()

beforeEach(() => {
  // The fake clock also covers `Date`, which is what makes the times logged by `follow` exact.
  vi.useFakeTimers()
  // The two mocks above are shared by the tests. Without this, calls from an earlier test would
  // show up in the exact call lists below.
  vi.clearAllMocks()
  openTestPage({ desktopAPI: { setIsRecording, sendTranscriptionStatus, updateFrequency() {} } })
})

/** Logs the recorder's callbacks for one recording, with their times. */
function follow(runId: string, told: string[], options: RecorderStartOptions = {}): RecorderStartOptions {
  // Times count from this call, so a recording that starts at 1000 and is ready at 1300 logs 300.
  const since = Date.now()
  const tell = (what: string) => told.push(`${runId} ${what} at ${Date.now() - since}`)
  return {
    runId,
    onReady: ({ captureFlowConfirmed }) => tell(captureFlowConfirmed ? 'ready' : 'unsteady'),
    onFailed: () => tell('failed'),
    // This `runId` is the one delivered with the clip and hides the outer one. A line such as `a
    // clip of a` therefore proves that the clip reached the callback of its own recording.
    onClip: ({ runId, audioBlob, wasOpened }) =>
      tell(`clip of ${runId}: ${audioBlob?.size ?? 'none'}${wasOpened ? '' : ', never opened'}`),
    ...options,
  }
}

test("delivers the clip after the tail, and sends the tail's audio to the live run", async () => {
  const { recorder } = createTestBrowser()
  const told: string[] = []
  const onPcmChunk = vi.fn()
  void recorder.startRecording(follow('a', told, { onPcmChunk }))
  await vi.advanceTimersByTimeAsync(1000)
  // With `onPcmChunk` set, readiness waits for chunks: the second one arrives at 2 × 90 = 180 ms.
  // Recordings without it are ready at 0.
  expect(told).toEqual(['a ready at 180'])
  let hasStopped = false
  void recorder.stopRecording({ liveCaptureTailMs: 300 }).then(() => {
    hasStopped = true
  })
  await vi.advanceTimersByTimeAsync(299)
  // The clock is at 1299, one millisecond before the tail ends. Chunks came at 90, 180 and so on
  // up to 1260, which makes 14, including those at 1080, 1170 and 1260 from the tail.
  expect([hasStopped, recorder.hasPendingCapture(), onPcmChunk.mock.calls.length]).toEqual([false, true, 14])
  await vi.advanceTimersByTimeAsync(1)
  expect([hasStopped, recorder.hasPendingCapture()]).toEqual([true, false])
  expect(told.slice(1)).toEqual(['a clip of a: 5 at 1300'])
})

test('a restart within the tail waits for it, and both clips arrive', async () => {
  const { recorder, browser } = createTestBrowser()
  const told: string[] = []
  void recorder.startRecording(follow('a', told))
  await vi.advanceTimersByTimeAsync(1000)
  void recorder.stopRecording({ liveCaptureTailMs: 300 })
  void recorder.startRecording(follow('b', told))
  await vi.advanceTimersByTimeAsync(299)
  // The second start is still waiting for the first recording's `end`, so it has not asked for the
  // microphone yet.
  expect(browser.acquireMicrophoneStream).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  void recorder.stopRecording()
  await vi.advanceTimersByTimeAsync(1000)
  // `b` was requested at 1000 and opens at 1300, hence 300. Its own stop comes at once and adds
  // the default tail: 300 + 140 = 440.
  expect(told).toEqual(['a ready at 0', 'a clip of a: 5 at 1300', 'b ready at 300', 'b clip of b: 5 at 440'])
})

test('a recorder that never stops delays the next recording by one second at most', async () => {
  const { recorder, browser } = createTestBrowser()
  const told: string[] = []
  // Neither `stop` nor `end` settles this clip, so the first recording's `end` stays pending and
  // the second start has to rely on its time limit.
  browser.startMediaRecording.mockReturnValueOnce({
    clip: new Promise(() => {}),
    end() {},
    stop() {},
    isUnplugged: () => true,
  })
  await recorder.startRecording(follow('a', told))
  void recorder.stopRecording()
  void recorder.startRecording(follow('b', told))
  await vi.advanceTimersByTimeAsync(1000)
  expect(told).toEqual(['a ready at 0', 'b ready at 1000'])
})

test('a stop while the microphone is opening still produces a clip', async () => {
  const { recorder } = createTestBrowser()
  const told: string[] = []
  void recorder.startRecording(follow('a', told, { onPcmChunk() {} }))
  await vi.advanceTimersByTimeAsync(50)
  void recorder.stopRecording({ liveCaptureTailMs: 80 })
  await vi.advanceTimersByTimeAsync(1000)
  // The stop at 50 first waits for the capture, which is ready at 180. The 80 ms tail starts only
  // then, so the clip comes at 260.
  expect(told).toEqual(['a ready at 180', 'a clip of a: 5 at 260'])
})

test.each([
  { when: 'while it records', cancelAfterMs: 500 },
  { when: 'while its microphone opens', cancelAfterMs: 0 },
  { when: 'in the tail of its stop', cancelAfterMs: 500, isStopped: true },
])('a recording cancelled $when ends at once and passes its clip only to the cancel callback', async (cancel) => {
  const { recorder } = createTestBrowser()
  const told: string[] = []
  const onCancelledBlob = vi.fn()
  void recorder.startRecording(follow('a', told))
  // Zero skips the call altogether, because even advancing by 0 ms would run pending promise
  // callbacks and let the microphone open before the cancel.
  if (cancel.cancelAfterMs) await vi.advanceTimersByTimeAsync(cancel.cancelAfterMs)
  // This stop has already set the recording's `end`, so the cancel that follows redirects the clip
  // without starting a second ending.
  if (cancel.isStopped) void recorder.stopRecording()
  recorder.cancelRecording({ onCancelledBlob })
  await vi.advanceTimersByTimeAsync(0)
  expect(onCancelledBlob).toHaveBeenCalledTimes(1)
  expect(recorder.hasPendingCapture()).toBe(false)
  // Runs past the default tail to show that no late `onClip` call follows.
  await vi.advanceTimersByTimeAsync(1000)
  expect(told).toEqual(['a ready at 0'])
})

test.each([
  { cause: 'the microphone is unplugged', isUnplugged: true, status: 'mic-unavailable' },
  { cause: 'the computer sleeps', isUnplugged: false, status: 'interrupted' },
])('reports a recording that ends because $cause, and keeps the audio so far', async ({ isUnplugged, status }) => {
  const { recorder, browser } = createTestBrowser()
  const told: string[] = []
  await recorder.startRecording(follow('a', told))
  const media = browser.startMediaRecording.mock.results[0]?.value
  media.isUnplugged = () => isUnplugged
  media.end(new Blob(['half']))
  await vi.advanceTimersByTimeAsync(0)
  // The status depends on `isUnplugged`, which is read after the clip has resolved. That is why it
  // can be replaced on the running recording just before `end`.
  expect(sendTranscriptionStatus.mock.calls).toEqual([[status]])
  expect(setIsRecording).toHaveBeenCalledExactlyOnceWith(false, { triggerSource: 'microphone_lost' })
  expect(told).toEqual(['a ready at 0'])
  void recorder.stopRecording()
  await vi.advanceTimersByTimeAsync(140)
  // The size is 4, for `half`. The later stop also calls `end`, with `sound`, but a promise keeps
  // its first result. The loss only requested a stop, so the clip waits for this one and its tail.
  expect(told).toEqual(['a ready at 0', 'a clip of a: 4 at 140'])
})

test('a failed recorder produces no clip, and its microphone is closed', async () => {
  const { recorder, browser } = createTestBrowser()
  const told: string[] = []
  await recorder.startRecording(follow('a', told))
  browser.startMediaRecording.mock.results[0]?.value.end(null)
  void recorder.stopRecording()
  await vi.advanceTimersByTimeAsync(140)
  expect(told).toEqual(['a ready at 0', 'a clip of a: none at 140'])
  // Without a clip the stream is released with `immediate`, so it isn't kept warm for the next
  // recording.
  expect(browser.releaseMicrophoneStream).toHaveBeenCalledExactlyOnceWith({}, { immediate: true })
})

test.each([
  { name: 'NotFoundError', status: 'mic-error' },
  { name: 'NotAllowedError', status: 'mic-unavailable' },
])('reports "$status" and requests a stop when the microphone fails to open with $name', async ({ name, status }) => {
  const { recorder, browser } = createTestBrowser()
  const told: string[] = []
  browser.acquireMicrophoneStream.mockRejectedValueOnce(Object.assign(new Error(), { name }))
  await recorder.startRecording(follow('a', told))
  expect(sendTranscriptionStatus.mock.calls).toEqual([[status]])
  expect(setIsRecording).toHaveBeenCalledExactlyOnceWith(false, { triggerSource: 'microphone_failed' })
  expect(recorder.isSilentRecording()).toBe(true)
  await recorder.stopRecording()
  // `stopRecording` resolves before the clip is handed over, so the remaining promise callbacks
  // have to run first.
  await vi.advanceTimersByTimeAsync(0)
  expect(told).toEqual(['a failed at 0', 'a clip of a: none, never opened at 0'])

  await recorder.startRecording(follow('b', told))
  expect(told[2]).toBe('b ready at 0')
})

test('requests no second stop when the microphone fails to open after the user has stopped', async () => {
  const { recorder, browser } = createTestBrowser()
  browser.acquireMicrophoneStream.mockRejectedValueOnce(new Error('no microphone'))
  void recorder.startRecording({})
  // Comes before the rejection is processed, so `end` is already set when the failure is handled
  // and no stop is requested.
  void recorder.stopRecording()
  await vi.advanceTimersByTimeAsync(0)
  expect(sendTranscriptionStatus).toHaveBeenCalledTimes(1)
  expect(setIsRecording).not.toHaveBeenCalled()
})

test('releases what was already opened when a start fails', async () => {
  const { recorder, browser } = createTestBrowser()
  browser.startMediaRecording.mockImplementationOnce(() => {
    throw new Error('no encoder')
  })
  await recorder.startRecording({})
  expect(browser.releaseMicrophoneStream).toHaveBeenCalledExactlyOnceWith({}, { immediate: true })
})

test('reports an unsteady microphone when no chunks arrive', async () => {
  const { recorder, browser } = createTestBrowser()
  const told: string[] = []
  browser.startLivePcmCapture = async () => async () => {}
  void recorder.startRecording(follow('a', told, { onPcmChunk() {} }))
  await vi.advanceTimersByTimeAsync(1500)
  // Chunks are awaited for 1500 ms at most. After that the recording still goes ahead, but with
  // `captureFlowConfirmed` false.
  expect(told).toEqual(['a unsteady at 1500'])
})

test('refuses a second start while a recording runs', async () => {
  const { recorder, browser } = createTestBrowser()
  const told: string[] = []
  await recorder.startRecording(follow('a', told))
  await recorder.startRecording(follow('b', told))
  // The refused start calls neither `onReady` nor `onFailed`.
  expect(told).toEqual(['a ready at 0'])
  expect(browser.acquireMicrophoneStream).toHaveBeenCalledTimes(1)
})
