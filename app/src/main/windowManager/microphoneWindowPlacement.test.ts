/*
 * Checks the geometry of the floating window with plain rectangles: where it starts, how it is
 * brought back into reach and how far the page may move it.
 */
import { expect, it } from 'vitest'
import { firstPlacement, limitedPlace, placeInReach } from './microphoneWindowPlacement'

const AREA = { x: 0, y: 0, width: 1920, height: 1040 }
const SIZE = { width: 244, height: 48 }

it('starts centred at the bottom of the display', () => {
  expect(firstPlacement(AREA, SIZE)).toEqual({ x: 838, y: 976 })
  // Displays left of the primary one have negative coordinates. The centre is at -804.5, which
  // Math.round takes up to -804.
  expect(firstPlacement({ x: -1365, y: 25, width: 1365, height: 743 }, SIZE)).toEqual({ x: -804, y: 704 })
})

// The button needs (244 + 10) / 2 = 127 pixels, so x runs from -117 to 1793. At the bottom the
// work area is stricter: 1040 - 9 = 1031.
it.each([
  ['within the display', { x: 500, y: 500 }, { x: 500, y: 500 }],
  ['just in reach', { x: -117, y: 1031 }, { x: -117, y: 1031 }],
  ['beyond the left edge', { x: -500, y: 10 }, { x: -117, y: 10 }],
  ['beyond the other corners', { x: 5000, y: -300 }, { x: 1793, y: -19 }],
  ['below the task bar', { x: 0, y: 2000 }, { x: 0, y: 1031 }],
])('moves a window %s so that its button can be grabbed', (_case, at, expected) => {
  expect(placeInReach({ ...SIZE, ...at }, { bounds: { ...AREA, height: 1080 }, workArea: AREA })).toEqual(expected)
})

// Here the button decides: 720 - 29 = 691, while a fifth of the height alone would allow 711.
it('keeps the button, not only its transparent margin, on a screen that has become smaller', () => {
  const display = { x: 0, y: 0, width: 1280, height: 720 }
  expect(placeInReach({ ...SIZE, x: 678, y: 913 }, { bounds: display, workArea: display })).toEqual({ x: 678, y: 691 })
})

// Without macOS, x runs from -320 to 1929 and y from -80 to 1049. On macOS the top limit is 0 -
// (100 + 60) = -160, measured from the display and not from the work area.
it.each([
  ['far outside', false, { x: -500, y: 2000 }, { x: -320, y: 1049 }],
  ['at the limit', false, { x: 1925, y: 10 }, { x: 1925, y: 10 }],
  ['between pixels', false, { x: 10.5, y: -80.4 }, { x: 11, y: -80 }],
  ['above the menu bar', true, { x: 0, y: -500 }, { x: 0, y: -160 }],
])('limits where the page may put the window: %s, on macOS %s', (_case, isMac, requested, expected) => {
  const display = { bounds: { ...AREA, height: 1080 }, workArea: isMac ? { ...AREA, y: 25 } : AREA }
  expect(limitedPlace(requested, { width: 400, height: 100 }, display, isMac).place).toEqual(expected)
})
