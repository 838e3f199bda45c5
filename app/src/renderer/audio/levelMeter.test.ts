/*
 * Checks the level meter with made-up spectra and explicit clock times, so no audio or timers are
 * needed. Filling all bins with one value makes that value the level, which lets `read` turn a
 * list of levels into the times at which they were sent. The last test drives a meter directly to
 * follow its speech statistics.
 */
import { expect, test, vi } from 'vitest'
import { createLevelMeter, measureLevel } from './levelMeter'

/** Feeds in one level every 20 ms and returns the ones that were sent. */
function read(
  meter: (send: (level: number) => void) => ReturnType<typeof createLevelMeter>,
  levels: number[],
  from = 1000,
) {
  const sent: [at: number, level: number][] = []
  // The meter starts as if it had sent level 0 at time 0. Starting at 1000 puts the first reading
  // past both intervals, so even silence is sent at once.
  let now = from
  const { read } = meter((level) => sent.push([now - from, level]))
  for (const level of levels) {
    read(new Uint8Array(256).fill(level), now)
    now += 20
  }
  return sent
}

test('computes the level from the lower frequencies, mostly from their mean', () => {
  // Of 256 bins only the first 32 count, so the 255s above them must not show in the result.
  const spectrum = new Uint8Array(256).fill(255).fill(50, 0, 32)
  expect(measureLevel(spectrum)).toBe(50)
  spectrum[0] = 210
  // The mean is (31 × 50 + 210) / 32 = 55, which gives 45.1 + 37.8 = 82.9, rounded to 83.
  expect(measureLevel(spectrum)).toBe(Math.round(0.82 * 55 + 0.18 * 210))
})

test.each([
  { what: 'a steady level at every other reading', levels: [50, 50, 50, 50, 50], sent: [0, 40, 80] },
  { what: 'a changing level at every reading', levels: [50, 53, 50, 53], sent: [0, 20, 40, 60] },
  { what: 'silence every 120 ms', levels: new Array(13).fill(2), sent: [0, 120, 240] },
  { what: 'the end of a word at once', levels: [30, 5], sent: [0, 20] },
])('sends $what', ({ levels, sent }) => {
  expect(read((send) => createLevelMeter(send), levels).map(([at]) => at)).toEqual(sent)
})

test('counts speech time, but not time during which the page was stalled', () => {
  const onSpeechActivity = vi.fn()
  const meter = createLevelMeter(() => {}, onSpeechActivity)
  const hear = (level: number, now: number) => meter.read(new Uint8Array(256).fill(level), now)
  hear(9, 0)
  expect(meter.isSilent()).toBe(true)
  expect(onSpeechActivity).not.toHaveBeenCalled()
  hear(10, 20)
  hear(60, 520)
  hear(9, 540)
  // The reading at 20 adds 20 ms, and the one at 520 adds 100 of its 500 ms. The one at 540 is not
  // speech and adds nothing.
  expect(meter.stats).toEqual({ peak: 60, speechMs: 120 })
  expect(meter.isSilent()).toBe(false)
  expect(onSpeechActivity).toHaveBeenCalledTimes(2)
  // Only 40 ms after the last report, so no third one follows.
  hear(60, 560)
  expect(onSpeechActivity).toHaveBeenCalledTimes(2)
})
