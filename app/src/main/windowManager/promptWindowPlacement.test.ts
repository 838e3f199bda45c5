/*
 * Checks the window geometry with fixed rectangles, so no real window or display is needed. The
 * parking cases add neighbours around one display until no side is free. The submenu cases chain
 * the functions as a caller would: size first, then the place beside the row, then the limits of
 * the screen.
 */
import { expect, it } from 'vitest'
import { FAR_AWAY, parkingPlace, placeBesideRow, placeOnScreen, submenuSize } from './promptWindowPlacement'

const AREA = { x: 0, y: 0, width: 1920, height: 1040 }
const MENU = { width: 336, height: 202 }

const display = (id: number, x: number, y: number) => ({ id, bounds: { x, y, width: 1920, height: 1080 } })
const home = display(1, 0, 0)
const [right, left, below, above] = [
  display(2, 1920, 0),
  display(3, -1920, 0),
  display(4, 0, 1080),
  display(5, 0, -1080),
]

it.each([
  ['alone', [], { x: 2020, y: 0 }],
  ['with a neighbour on the right', [right], { x: -436, y: 0 }],
  ['between two', [right, left], { x: 0, y: 1180 }],
  ['over two and between two', [right, left, below], { x: 0, y: -302 }],
  ['in the middle of four', [right, left, below, above], FAR_AWAY],
])('parks beside a display %s', (_case, others, place) => {
  expect(parkingPlace(MENU, home, [home, ...others], () => home)).toEqual(place)
})

// The place on the right, x = 1920 + 100 = 2020, overlaps nothing, but `displayAt` assigns it to
// display 2. The left is next: 0 - 336 - 100 = -436.
it('parks only where the window keeps the display’s scale, and far away without a display', () => {
  const displayAt = ({ x }: { x: number }) => (x > 0 ? right : home)
  expect(parkingPlace(MENU, home, [home], displayAt)).toEqual({ x: -436, y: 0 })
  expect(parkingPlace(MENU, undefined, [home], () => home)).toEqual(FAR_AWAY)
})

const ROW = { top: 40, bottom: 76, right: 328 }

// The first menu's middle is 600 + 101 = 701, past the area's 520, so y = 600 + 76 - 248 = 428. In
// the last case x = 1580 + 328 + 14 = 1922 is cut to 1920 - 252 - 8 = 1660.
it.each([
  ['up from a menu in the lower half', { x: 100, y: 600 }, { x: 442, y: 428 }],
  ['down from a menu in the upper half', { x: 100, y: 100 }, { x: 442, y: 140 }],
  ['over a menu at the right edge', { x: 1580, y: 100 }, { x: 1660, y: 140 }],
])('opens the submenu %s', (_case, menu, place) => {
  const size = submenuSize('languages')
  const besideRow = placeBesideRow(ROW, { ...menu, ...MENU }, size.height, AREA)
  expect(placeOnScreen(besideRow, size, AREA)).toEqual(place)
})

// The last area is smaller than the submenu. The upper limit for x, 1920 + 200 - 252 - 8 = 1860,
// lies below the lower limit 1928, and the lower one wins.
it.each([
  [{ x: -50, y: 2000 }, AREA, { x: 8, y: 784 }],
  [{ x: 300.4, y: 200.5 }, AREA, { x: 300, y: 201 }],
  [
    { x: 2000, y: 50 },
    { x: 1920, y: 25, width: 200, height: 100 },
    { x: 1928, y: 33 },
  ],
])('keeps a submenu requested at %o on the screen %o: %o', (wanted, area, place) => {
  expect(placeOnScreen(wanted, submenuSize('model'), area)).toEqual(place)
})
