/*
 * Replays timed hotkey events through the repeat guard on a clock that the test sets by hand, and
 * compares the times it accepted with the expected ones. A second table checks which key code, if
 * any, an accelerator yields.
 */
import { expect, test } from 'vitest'
import { createHotkeyRepeatGuard, resolveAcceleratorKeycode } from './hotkeyRepeatGuard'

/** A number is a hotkey event at that time; "up 1080" is the release of its key. */
type Step = number | `up ${number}`

// The last column lists the accepted times. A release at 3020 lies after the press accepted at
// 1000, so 3300 counts at once. Without tracking only the gap decides: 2651 - 1600 = 1051 exceeds
// the limit of 1050, 2050 - 1000 = 1050 does not.
test.each<[string, boolean, Step[], number[]]>([
  ['a held key', true, [1000, 1500, 1533, 1566, 1600, 2000, 2500, 3000, 'up 3020', 3300], [1000, 3300]],
  ['a quick start and stop', true, [1000, 'up 1080', 1300, 'up 1370', 1600], [1000, 1300, 1600]],
  ['a held key without key tracking', false, [1000, 1500, 1533, 'up 1540', 1600, 2651], [1000, 2651]],
  ['a missed release', true, [1000, 2051], [1000, 2051]],
  ['a pause as long as the slowest repeat', false, [1000, 2050], [1000]],
])('acts once for each press: %s', (_case, isTracked, steps, acted) => {
  let time = 0
  let releasedAt: number | null = null
  const accept = createHotkeyRepeatGuard({
    now: () => time,
    isTracking: () => isTracked,
    getReleasedAt: () => releasedAt,
  })
  const accepted = steps.filter((step) => {
    if (typeof step === 'string') {
      releasedAt = Number(step.slice(3))
      return false
    }
    time = step
    return accept('Control+Space', 57)
  })
  expect(accepted).toEqual(acted)
})

test.each([
  ['Control+Space', 57],
  ['Control+Alt+V', 47],
  ['CommandOrControl + tab', 15],
  ['Alt+M', 50],
  ['Shift+0', 11],
  ['Super+F10', 68],
  ['Control+Alt', null],
  ['Control+A+B', null],
  ['Control+Numadd', null],
])('the main key of %s has the code %j', (accelerator, keycode) => {
  expect(resolveAcceleratorKeycode(accelerator)).toBe(keycode)
})
