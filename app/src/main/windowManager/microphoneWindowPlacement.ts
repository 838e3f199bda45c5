/** Where the floating microphone window may stand: rules on rectangles alone. */
import type { Point, Rectangle, Size } from '../../shared/screen'

const GAP_BELOW = 16
const PART_IN_REACH = 0.2

/** Centred at the bottom of the display. */
export function firstPlacement(area: Rectangle, { width, height }: Size): Point {
  return {
    x: Math.round(area.x + (area.width - width) / 2),
    y: Math.round(area.y + area.height - height - GAP_BELOW),
  }
}

/** The nearest place at which a fifth of the window's width and height lies on the display, so that the user can still grab it. */
export function placeInReach(window: Rectangle, area: Rectangle): Point {
  const inReach = (side: number) => Math.min(Math.max(Math.floor(side * PART_IN_REACH), 1), side)
  const width = inReach(window.width)
  const height = inReach(window.height)
  return {
    x: Math.round(clamp(window.x, area.x + width - window.width, area.x + area.width - width)),
    y: Math.round(clamp(window.y, area.y + height - window.height, area.y + area.height - height)),
  }
}

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)
