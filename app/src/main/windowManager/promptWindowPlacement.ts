/** Pure geometry for positioning the submenu and parking both prompt windows. */
import type { PromptSubmenuKind, PromptSubmenuRequest } from '../../shared/promptWindows'
import type { Point, Rectangle, Size } from '../../shared/screen'

const PARKING_GAP = 100
/** No display reaches that far. */
export const FAR_AWAY: Point = { x: -9999, y: -9999 }

const SUBMENU_WIDTH = 252
const GAP_BESIDE_ROW = 14
const SCREEN_MARGIN = 8

interface Display {
  id: number
  bounds: Rectangle
}

/**
 * An off-screen position beside a display. A window parked there keeps that display's scale, so it opens without
 * resizing. `displayAt` returns the display that the system assigns to a rectangle.
 */
export function parkingPlace(
  size: Size,
  display: Display | undefined,
  displays: readonly Display[],
  displayAt: (place: Rectangle) => Display,
): Point {
  if (!display) return FAR_AWAY
  const { x, y, width, height } = display.bounds
  const beside = [
    { x: x + width + PARKING_GAP, y },
    { x: x - size.width - PARKING_GAP, y },
    { x, y: y + height + PARKING_GAP },
    { x, y: y - size.height - PARKING_GAP },
  ]
  const isFree = (place: Point) => {
    const window = { ...place, ...size }
    return !displays.some(({ bounds }) => overlap(window, bounds)) && displayAt(window).id === display.id
  }
  return beside.find(isFree) ?? FAR_AWAY
}

const overlap = (one: Rectangle, other: Rectangle) =>
  one.x < other.x + other.width &&
  one.x + one.width > other.x &&
  one.y < other.y + other.height &&
  one.y + one.height > other.y

export const submenuSize = (kind: PromptSubmenuKind): Size => ({
  width: SUBMENU_WIDTH,
  height: kind === 'prompts' ? 228 : 248,
})

/** Opens downwards from the row's top or, in the lower half of the screen, upwards from its bottom. */
export function placeBesideRow(
  row: NonNullable<PromptSubmenuRequest['anchorRect']>,
  menu: Rectangle,
  height: number,
  area: Rectangle,
): Point {
  const opensUpwards = menu.y + menu.height / 2 >= area.y + area.height / 2
  return {
    x: menu.x + row.right + GAP_BESIDE_ROW,
    y: menu.y + (opensUpwards ? row.bottom - height : row.top),
  }
}

export function placeOnScreen({ x, y }: Point, { width, height }: Size, area: Rectangle): Point {
  const within = (value: number, start: number, length: number, own: number) =>
    Math.round(Math.max(start + SCREEN_MARGIN, Math.min(value, start + length - own - SCREEN_MARGIN)))
  return { x: within(x, area.x, area.width, width), y: within(y, area.y, area.height, height) }
}
