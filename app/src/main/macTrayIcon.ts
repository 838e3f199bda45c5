import { type NativeImage, nativeImage } from 'electron'
import { drawIcon, readMask } from './tray/iconDrawing'

/**
 * The menu bar's mark with the update dot, or null when the template cannot be read. macOS would paint the dot of a template
 * image in the text colour, so this is an ordinary image, and its mark has to be coloured here.
 */
export function createMacTrayIconWithBadge(templatePath: string, { dark = false } = {}): NativeImage | null {
  const icon = nativeImage.createEmpty()
  for (const scaleFactor of [1, 2]) {
    const template = readMask(scaleFactor === 1 ? templatePath : templatePath.replace(/\.png$/, '@2x.png'))
    if (!template) continue
    const { width, height } = template
    const mark = { width, height, opacityAt: (x: number, y: number) => template.opacityAt(x, y) * (dark ? 1 : 0.85) }
    const dot = {
      centre: { x: (41 / 64) * width, y: (41 / 64) * height },
      radius: (5.5 / 64) * width,
      gap: Math.max(1, (2 / 64) * width),
    }
    icon.addRepresentation({ scaleFactor, buffer: drawIcon(mark, dark ? 255 : 0, dot) })
  }
  return icon.isEmpty() ? null : icon
}
