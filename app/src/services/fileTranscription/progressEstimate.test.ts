/*
 * Checks the progress estimate against a fixed clock, and the speed measured from finished parts.
 */
import { expect, it } from 'vitest'
import { estimateFileProgress, measuredSpeed } from './progressEstimate'

const NOW = 1_000_000

// A 68-second part is expected to take 3 + 0.025 × 68 = 4.7 s. After one second that gives 0.85 ×
// 1 / 4.7 = 0.181, with 3.7 s left.
it.each([
  ['one second into a part', { partSeconds: [68], partStartedAt: NOW - 1000 }, 0.181, 3.7],
  ['a part that is long overdue', { partSeconds: [68], partStartedAt: NOW - 470_000 }, 0.95, 1],
  ['a clock that was set back', { partSeconds: [68], partStartedAt: NOW + 5000 }, 0, 4.7],
  ['a long part done and a short one left', { partSeconds: [540, 60], doneParts: [true, false] }, 0.9, 4.5],
  [
    'a slow run with a later part done',
    { partSeconds: [40, 80, 40], doneParts: [false, true, false], speed: 2 },
    0.5,
    16,
  ],
  ['everything done', { partSeconds: [60], doneParts: [true] }, 1, 0],
])('estimates %s', (_, progress, fraction, remainingSeconds) => {
  expect(estimateFileProgress(progress, NOW)).toEqual({
    fraction: expect.closeTo(fraction, 3),
    remainingSeconds: expect.closeTo(remainingSeconds),
  })
})

it('estimates nothing without part lengths', () => {
  expect(estimateFileProgress({})).toEqual({ fraction: 0, remainingSeconds: null })
})

// 300 s of audio should take 10.5 s, so 21 s is speed 2. The last two rows hit the limits, and a
// part without a measured time counts as normal speed.
it.each([
  [0, 300, 1],
  [21, 300, 2],
  [1000, 10, 4],
  [0.1, 300, 0.25],
])('rates %d s for %d s of audio as speed %d', (tookSeconds, audioSeconds, speed) => {
  expect(measuredSpeed([{ tookSeconds, audioSeconds }])).toBe(speed)
})
