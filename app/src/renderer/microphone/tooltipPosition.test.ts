/*
 * Checks computeTooltipPosition for a 440 by 58 tooltip on either side of the button and at the
 * left and right screen edges.
 */
import { expect, it } from 'vitest'
import { computeTooltipPosition } from './tooltipPosition'

const workArea = { x: 0, y: 0, width: 1920, height: 1040 }

// With the button's top at 40, only 37 px are free above, fewer than 58, so y becomes 40 + 36 + 3
// = 79.
it.each([
  ['above the button', { centre: 960, top: 1000 }, false, { x: 740, y: 939 }],
  ['below it in the upper half', { centre: 960, top: 10 }, true, { x: 740, y: 49 }],
  ['below it when there is no room above', { centre: 960, top: 40 }, false, { x: 740, y: 79 }],
  ['inside the right edge', { centre: 1900, top: 1000 }, false, { x: 1477, y: 939 }],
  ['inside the left edge', { centre: 100, top: 1000 }, false, { x: 3, y: 939 }],
])('places a notice %s', (_, { centre, top }, prefersBelow, expected) => {
  const button = { x: centre - 40, y: top, width: 80, height: 36 }
  expect(computeTooltipPosition({ button, workArea, prefersBelow }, { width: 440, height: 58 })).toEqual(expected)
})
