/** Pure geometry for positioning the floating microphone window. */
import type { Point, Rectangle, Size } from '../../shared/screen'

const GAP_BELOW = 16
const PART_IN_REACH = 0.2
/** The button at rest, in the middle of its transparent window. */
const DOT = 10

interface DisplayArea {
  bounds: Rectangle
  workArea: Rectangle
}

/** Centred at the bottom of the display. */
export function firstPlacement(area: Rectangle, { width, height }: Size): Point {
  return {
    x: Math.round(area.x + (area.width - width) / 2),
    y: Math.round(area.y + area.height - height - GAP_BELOW),
  }
}

/**
 * The nearest position at which a fifth of the window's width and height is in the work area and the button is on the display, so
 * that the user can grab it.
 */
export function placeInReach(window: Rectangle, { bounds, workArea }: DisplayArea): Point {
  const along = (start: 'x' | 'y', length: 'width' | 'height') => {
    const side = window[length]
    const part = Math.min(Math.max(Math.floor(side * PART_IN_REACH), 1), side)
    const upToButton = (side + DOT) / 2
    const least = Math.max(workArea[start] + part, bounds[start] + upToButton) - side
    const most = Math.min(workArea[start] + workArea[length] - part, bounds[start] + bounds[length] - upToButton)
    return Math.round(clamp(window[start], least, most))
  }
  return { x: along('x', 'width'), y: along('y', 'height') }
}

const BEYOND_LAST_PIXEL = 10
const ABOVE_MAC_MENU_BAR = 60

/**
 * Clamps a position requested by the page. Most of the window may be off the display, so that the button inside it can
 * reach the edge. On macOS the whole window may go above the menu bar.
 */
export function limitedPlace(
  { x, y }: Point,
  { width, height }: Size,
  { bounds, workArea }: DisplayArea,
  isMac: boolean,
): { place: Point; limits: Record<'minX' | 'maxX' | 'minY' | 'maxY', number> } {
  const top = isMac ? bounds.y : workArea.y
  const limits = {
    minX: workArea.x - Math.floor(width * 0.8),
    maxX: workArea.x + workArea.width - 1 + BEYOND_LAST_PIXEL,
    minY: top - (isMac ? height + ABOVE_MAC_MENU_BAR : Math.floor(height * 0.8)),
    maxY: top + workArea.height - 1 + BEYOND_LAST_PIXEL,
  }
  const place = {
    x: Math.round(clamp(x, limits.minX, limits.maxX)),
    y: Math.round(clamp(y, limits.minY, limits.maxY)),
  }
  return { place, limits }
}

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)
