import { isMac } from '../../shared/operatingSystem'
import type { DisplayInfo, Point, Rectangle, Size } from '../../shared/screen'

/** Where the prompt menu opens: centred over the button, or under it in the upper half of the display. */
export function promptDropdownPlace(
  button: Rectangle,
  menu: Size,
  { bounds, workArea }: Pick<DisplayInfo, 'bounds' | 'workArea'>,
  onMac = isMac,
): Point {
  const gap = onMac ? 28 : 6
  const area = { x: bounds.x, y: bounds.y, width: workArea.width, height: workArea.height }
  const above = button.y - menu.height - gap
  const below = button.y + button.height + gap
  const isInUpperHalf = button.y + button.height / 2 < area.y + area.height / 2
  const opensBelow = isInUpperHalf ? below + menu.height <= area.y + area.height : above < area.y
  return {
    x: within(button.x + (button.width - menu.width) / 2, area.x + gap, area.x + area.width - menu.width - gap),
    y: within(opensBelow ? below : above + (onMac ? 8.5 : 0), area.y + gap, area.y + area.height - menu.height - gap),
  }
}

/** In an area that is too small the menu's top left corner stays in view. */
const within = (value: number, least: number, most: number) => Math.round(Math.max(least, Math.min(value, most)))
