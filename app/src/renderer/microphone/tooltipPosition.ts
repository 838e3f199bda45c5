import type { Point, Rectangle, Size } from '../../shared/screen'
import type { ButtonOnScreen } from './buttonOnScreen'

/** The gap between the tooltip window and the button, and between it and the screen's edges. */
const TOOLTIP_MARGIN = 3

/** Centred above or below the button, on the preferred side if there is room, and always on the screen. */
export function computeTooltipPosition(
  { button, workArea, prefersBelow }: ButtonOnScreen,
  { width, height }: Size,
): Point {
  const above = button.y - workArea.y - TOOLTIP_MARGIN
  const below = workArea.y + workArea.height - (button.y + button.height) - TOOLTIP_MARGIN
  const isBelow = prefersBelow ? below >= height || below >= above : above < height && below > above
  return {
    x: within(workArea.x, workArea.width, width, button.x + (button.width - width) / 2),
    y: within(
      workArea.y,
      workArea.height,
      height,
      isBelow ? button.y + button.height + TOOLTIP_MARGIN : button.y - height - TOOLTIP_MARGIN,
    ),
  }
}

/** If the window does not fit, it is aligned to the start. */
function within(start: number, available: number, length: number, wanted: number): number {
  const latest = start + available - length - TOOLTIP_MARGIN
  return Math.round(Math.max(start + TOOLTIP_MARGIN, Math.min(wanted, latest)))
}

export const largestTooltip = ({ width, height }: Rectangle): Size => ({
  width: Math.max(1, Math.min(440, width - 2 * TOOLTIP_MARGIN)),
  height: Math.max(1, height - 2 * TOOLTIP_MARGIN),
})
