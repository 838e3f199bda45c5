/*
 * Checks the start cue around a recording: whether it may play before the microphone is ready, and
 * what happens once it is. Latency samples link the two, since `handleMicReady` records them and
 * `decideEarlyStartCue` judges by them. Fake timers control the delay before ducking, and a
 * stubbed `Audio` notes the file of each sound played.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import { readMicLatencySamples, recordMicLatencySample } from './micLatencySamples'
import { decideEarlyStartCue, handleMicReady } from './micReadiness'

const played: string[] = []
const setAudioDucking = vi.fn()

beforeEach(() => {
  openTestPage({ desktopAPI: { setAudioDucking } })
  vi.useFakeTimers()
  setAudioDucking.mockClear()
  // Emptied in place, because the `Audio` stub and the tests share this one array.
  played.length = 0
  vi.stubGlobal(
    'Audio',
    class {
      constructor(readonly file: string) {}
      pause() {}
      async play() {
        played.push(this.file)
      }
    },
  )
})

test.each([
  { samples: [200, 300, 600], decision: { early: true, reason: 'fast-machine', medianMs: 300, worstMs: 600 } },
  { samples: [1200, 400, 450], decision: { early: false, reason: 'slow-outlier', medianMs: 450, worstMs: 1200 } },
  { samples: [100, 600, 700, 800], decision: { early: false, reason: 'slow-median', medianMs: 700, worstMs: 800 } },
  { samples: [300, 300], decision: { early: false, reason: 'not-enough-history', medianMs: null, worstMs: null } },
])('after starts of $samples ms: $decision.reason', ({ samples, decision }) => {
  expect(decideEarlyStartCue(samples)).toEqual(decision)
})

test('keeps the last five samples and ignores invalid stored values', () => {
  // The missing bracket makes parsing fail, so the history starts empty and even the 100 is lost.
  window.localStorage.setItem('vudedir_start_mic_latency_samples', '[100,"x",null')
  for (const time of [1, 2.6, 3, -1, Number.NaN, 4, 5, 6]) recordMicLatencySample(time)
  // -1 and NaN are skipped and 2.6 is rounded to 3. That leaves 1, 3, 3, 4, 5, 6, of which the
  // oldest is dropped.
  expect(readMicLatencySamples()).toEqual([3, 3, 4, 5, 6])
})

const ready = { tapToMicReadyMs: 250, captureFlowConfirmed: true, warmStream: false }
const recording = { startTapAt: 0, isCurrent: () => true, onTimingEvent: () => {} }

test('plays the start cue when the microphone is ready, and then ducks other audio', () => {
  window.localStorage.setItem('audioDuckingEnabled', 'true')
  let isCurrent = true
  handleMicReady(ready, { ...recording, isCurrent: () => isCurrent })
  expect(played).toEqual(['./assets/sounds/start_beep.mp3'])
  vi.advanceTimersByTime(299)
  expect(setAudioDucking).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(setAudioDucking).toHaveBeenCalledWith(true)

  handleMicReady(ready, { ...recording, isCurrent: () => isCurrent })
  // The recording ends after the cue but before the 300 ms are over, so the pending ducking must
  // not happen and the count stays at 1.
  isCurrent = false
  vi.advanceTimersByTime(1000)
  expect(setAudioDucking).toHaveBeenCalledTimes(1)
})

test.each([
  { what: 'the recording is over', info: ready, changes: { isCurrent: () => false }, samples: [250] },
  { what: 'the cue played early', info: ready, changes: { earlyCueAfterTapMs: 5 }, samples: [250] },
  { what: 'no audio is flowing', info: { ...ready, captureFlowConfirmed: false }, changes: {}, samples: [5000] },
])('plays no start cue when $what', ({ info, changes, samples }) => {
  handleMicReady(info, { ...recording, ...changes })
  expect(played).toEqual([])
  expect(readMicLatencySamples()).toEqual(samples)
})
