/*
 * Checks promptDropdownPlace against fixed corners for both sides, the screen edges and oversized
 * menus, passing onMac explicitly so that the result does not depend on the machine.
 */
import { expect, it } from 'vitest'
import { promptDropdownPlace } from './promptDropdownPlace'

const WORK_AREA = { x: 0, y: 0, width: 1920, height: 1040 }

// The macOS row uses a gap of 28 and a shift of 8.5: 980 - 156 - 28 + 8.5 = 804.5, rounded to 805.
it.each([
  ['above', { x: 885, y: 980 }, 156, false, { x: 792, y: 818 }],
  ['above, on macOS', { x: 885, y: 980 }, 156, true, { x: 792, y: 805 }],
  ['below', { x: 885, y: 10 }, 156, false, { x: 792, y: 52 }],
  ['at the left edge', { x: 10, y: 980 }, 202, false, { x: 6, y: 772 }],
  ['at the right edge', { x: 1800, y: 980 }, 156, false, { x: 1578, y: 818 }],
  ['too high for either side', { x: 885, y: 400 }, 700, false, { x: 792, y: 6 }],
  ['higher than the display', { x: 885, y: 400 }, 2000, false, { x: 792, y: 6 }],
])('places the menu %s', (_case, place, height, onMac, expected) => {
  const button = { ...place, width: 150, height: 36 }
  const onScreen = { button, workArea: WORK_AREA, prefersBelow: place.y < 500 }
  expect(promptDropdownPlace(onScreen, { width: 336, height }, onMac)).toEqual(expected)
})
