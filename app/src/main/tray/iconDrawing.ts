/** What both tray images are drawn with: the shape of a mark, a colour for it, and the red update dot. */
import { readFileSync } from 'node:fs'
import { PNG } from 'pngjs'

const DOT_COLOUR = [255, 59, 48]

export interface Mask {
  width: number
  height: number
  /** From 0 to 1, and 0 outside the mask. */
  opacityAt(x: number, y: number): number
}

export interface Dot {
  centre: { x: number; y: number }
  radius: number
  /** The width of the transparent ring that sets the dot off from the mark. */
  gap: number
}

/** The alpha channel of a PNG file, or null when it cannot be read. */
export function readMask(file: string): Mask | null {
  try {
    const { width, height, data } = PNG.sync.read(readFileSync(file))
    const isInside = (x: number, y: number) => x >= 0 && x < width && y >= 0 && y < height
    return { width, height, opacityAt: (x, y) => (isInside(x, y) ? (data[(y * width + x) * 4 + 3] ?? 0) / 255 : 0) }
  } catch {
    return null
  }
}

/** A PNG file of the mark in one shade of grey (0 is black, 255 white), with the dot if there is one. */
export function drawIcon({ width, height, opacityAt }: Mask, shade: number, dot?: Dot): Buffer {
  const image = new PNG({ width, height })
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const red = dot ? coverage(x, y, dot, dot.radius) : 0
      const mark = opacityAt(x, y) * (1 - (dot ? coverage(x, y, dot, dot.radius + dot.gap) : 0))
      const alpha = red + mark
      // PNG stores colours that are not multiplied by their alpha.
      const colour = DOT_COLOUR.map((value) => (alpha ? (value * red + shade * mark) / alpha : 0))
      image.data.set([...colour, 255 * alpha].map(Math.round), (y * width + x) * 4)
    }
  }
  return PNG.sync.write(image)
}

/** How much of a pixel a circle around the dot's centre covers. */
function coverage(x: number, y: number, { centre }: Dot, radius: number): number {
  const distance = Math.hypot(x + 0.5 - centre.x, y + 0.5 - centre.y)
  return Math.min(1, Math.max(0, radius + 0.5 - distance))
}
