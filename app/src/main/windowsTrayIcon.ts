import type { Rectangle } from 'electron'
import { type Dot, drawIcon, type Mask, readMask } from './tray/iconDrawing'
import { createIconFile } from './tray/iconFile'

/** For displays scaled to between 100 and 300 percent. */
const SIZES = [16, 20, 24, 28, 32, 40, 48]
const FAINTEST_VISIBLE = 16 / 255

/**
 * The logo's shape in white for a dark taskbar, or in black, as the content of an `.ico` file. Null when the logo cannot be read or
 * shows nothing. Of an image in memory, the notification area would only get the smallest size and enlarge it.
 */
export function drawWindowsTrayIcon(logoPath: string, { dark = false, badge = false } = {}): Buffer | null {
  const logo = readMask(logoPath)
  const area = logo && findVisibleArea(logo)
  if (!logo || !area) return null
  return createIconFile(
    SIZES.map((size) => ({
      size,
      png: drawIcon(fitInto(size, logo, area), dark ? 255 : 0, badge ? dotFor(size) : undefined),
    })),
  )
}

function findVisibleArea({ width, height, opacityAt }: Mask): Rectangle | null {
  let [left, top, right, bottom] = [width, height, -1, -1]
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (opacityAt(x, y) <= FAINTEST_VISIBLE) continue
      left = Math.min(left, x)
      right = Math.max(right, x)
      top = Math.min(top, y)
      bottom = y
    }
  }
  return right < 0 ? null : { x: left, y: top, width: right - left + 1, height: bottom - top + 1 }
}

/** That area of the logo, scaled and centred on a square with a small margin. */
function fitInto(size: number, logo: Mask, area: Rectangle): Mask {
  const room = size - 2 * Math.max(1, Math.round(size / 16))
  const scaled = (side: number) => Math.max(1, Math.round((side * room) / Math.max(area.width, area.height)))
  const [width, height] = [scaled(area.width), scaled(area.height)]
  const [left, top] = [Math.floor((size - width) / 2), Math.floor((size - height) / 2)]
  const pixel = { width: area.width / width, height: area.height / height }
  return {
    width: size,
    height: size,
    opacityAt(x, y) {
      if (x < left || x >= left + width || y < top || y >= top + height) return 0
      const corner = { x: area.x + (x - left) * pixel.width, y: area.y + (y - top) * pixel.height }
      return averageOpacity(logo, { ...corner, ...pixel })
    },
  }
}

/** A pixel on the rectangle's edge counts by the part of it that lies inside. */
function averageOpacity(mask: Mask, { x, y, width, height }: Rectangle): number {
  const overlap = (pixel: number, from: number, length: number) =>
    Math.min(pixel + 1, from + length) - Math.max(pixel, from)
  let sum = 0
  for (let row = Math.floor(y); row < y + height; row++) {
    for (let column = Math.floor(x); column < x + width; column++) {
      sum += mask.opacityAt(column, row) * overlap(column, x, width) * overlap(row, y, height)
    }
  }
  return sum / (width * height)
}

/** In the bottom right corner. */
function dotFor(size: number): Dot {
  const radius = 0.22 * size
  return { centre: { x: size - radius, y: size - radius }, radius, gap: Math.max(1, size / 16) }
}
