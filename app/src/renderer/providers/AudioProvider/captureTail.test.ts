/*
 * Covers each reason for the length of the tail, with the clock fixed at 10,000 ms.
 */
import { expect, it } from 'vitest'
import { chooseCaptureTail } from './captureTail'

it.each([
  ['the provider detects speech', true, 9000, { tailMs: 300, tailReason: 'provider_speech_active', activityAgeMs: 0 }],
  ['speech ended just now', false, 9650, { tailMs: 180, tailReason: 'provider_activity_recent', activityAgeMs: 350 }],
  ['speech ended earlier', false, 9649, { tailMs: 80, tailReason: 'quiet_before_stop', activityAgeMs: 351 }],
  ['nothing was heard', false, undefined, { tailMs: 300, tailReason: 'no_valid_activity_sample', activityAgeMs: null }],
  [
    'the clock was set back',
    false,
    10_001,
    { tailMs: 300, tailReason: 'no_valid_activity_sample', activityAgeMs: null },
  ],
])('chooses the tail when %s', (_name, providerSpeechActive, lastMeaningfulActivityAt, tail) => {
  // The limit of 350 ms is inclusive: activity at 9650 is 350 ms old and still gets 180 ms, while
  // 9649 is 351 ms old and gets 80 ms.
  expect(chooseCaptureTail({ providerSpeechActive, lastMeaningfulActivityAt, now: 10_000 })).toEqual(tail)
})
