/*
 * Feeds presses at chosen times into the trigger and compares the times at which it toggles. Time
 * is faked, so the limits can be tested to the millisecond. One helper builds a trigger in a given
 * mode, and another moves the clock to each press and collects the accepted ones. A trigger keeps
 * its state between such calls, which the later tests use to build up a situation step by step.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { MiddleClickMode } from '../../shared/mainSettings'
import { createMiddleClickTrigger } from './middleClickTrigger'

/**
 * The trigger asks for this at each press, so a test can change it after creating the trigger.
 */
let isMuted: boolean
beforeEach(() => {
  isMuted = false
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

const start = (mode: MiddleClickMode, releaseReportedAsPress = false) => {
  const trigger = createMiddleClickTrigger({ isMuted: () => isMuted, isWarmingUp: () => false, releaseReportedAsPress })
  trigger.setMode(mode)
  return trigger
}

/** The times, in milliseconds, of the presses that toggle. */
function togglesAmong(trigger: ReturnType<typeof start>, presses: number[], button: unknown = 3): number[] {
  // Times count from the start of this call, not from the creation of the trigger. A second call
  // therefore continues where the last press of the first one left the clock.
  const startedAt = performance.now()
  return presses.filter((at) => {
    vi.advanceTimersByTime(startedAt + at - performance.now())
    return trigger.accept({ button })
  })
}

test.each<[MiddleClickMode, number[], number[]]>([
  ['single', [0, 30, 449, 450], [0, 450]],
  ['single', [0, 440, 450], [0, 450]],
  ['double', [0, 200, 400], [200]],
  ['double', [0, 400], [400]],
  ['double', [0, 401, 802, 1203], []],
  ['double', [0, 500, 650], [650]],
  ['double', [0, 20, 170], [170]],
])('in %s mode, presses at %j toggle at %j', (mode, presses, expected) => {
  // An ignored press moves no limit: with 0, 440 and 450 in single mode, the last is measured from
  // 0 and counts. In double mode a completed pair is used up, so 400 after 0 and 200 starts a new
  // one, while a press that comes too late, such as 500 after 0, becomes the first of the next
  // pair.
  expect(togglesAmong(start(mode), presses)).toEqual(expected)
})

// Each click is a press and, 90 ms later, a release reported as another press.
test.each<[string, MiddleClickMode, number[], number[]]>([
  ['lone clicks', 'double', [0, 90, 2000, 2090], []],
  ['a double click', 'double', [0, 90, 200, 290], [200]],
  ['a long click, then another', 'single', [0, 600, 1200, 1290], [0, 1200]],
  ['a lost release', 'double', [0, 5000, 5090, 5200, 5290], [5200]],
])('on macOS a release never counts: %s', (_case, mode, events, expected) => {
  // In the lost release case, 5000 comes more than 4000 ms after the press at 0 and so counts as a
  // new press. 5090 is its release, and 5200 completes the double click with a gap of 200 ms.
  expect(togglesAmong(start(mode, true), events)).toEqual(expected)
})

test('a real release event turns off press pairing on macOS', () => {
  const trigger = start('double', true)
  trigger.accept({ button: 3 })
  trigger.noteRelease({ button: 3 })
  // Were presses still paired, this one would pass for the release of the first and be dropped.
  expect(togglesAmong(trigger, [110])).toEqual([110])
})

test('other buttons do not toggle, and cancel a pending double click', () => {
  const trigger = start('double')
  expect([1, 2, 4, '3', null].flatMap((button) => togglesAmong(trigger, [0, 100], button))).toEqual([])
  expect(togglesAmong(trigger, [100])).toEqual([])
  expect(togglesAmong(trigger, [100], 1)).toEqual([])
  // This press comes 200 ms after the first middle press, close enough for a double click had the
  // other button not come between.
  expect(togglesAmong(trigger, [100])).toEqual([])
})

test('presses during a mute are ignored, and so are their releases', () => {
  const trigger = start('single', true)
  isMuted = true
  expect(togglesAmong(trigger, [0, 90])).toEqual([])
  isMuted = false
  // The muted events at 0 and 90 were still paired as press and release. Otherwise the press at
  // 600 could be mistaken for a release.
  expect(togglesAmong(trigger, [600, 690])).toEqual([600])
})

test('changing the mode forgets earlier presses', () => {
  const trigger = start('double')
  togglesAmong(trigger, [0])
  trigger.setMode('single')
  expect(togglesAmong(trigger, [100])).toEqual([100])
  trigger.setMode('double')
  // The very first press was 200 ms before the first of these two. Had it been remembered, that
  // one would have toggled instead.
  expect(togglesAmong(trigger, [100, 200])).toEqual([200])
})
