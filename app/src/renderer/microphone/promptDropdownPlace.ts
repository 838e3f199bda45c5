import { isMac } from '../../shared/operatingSystem'
import type { Point, Size } from '../../shared/screen'
import type { ButtonOnScreen } from './buttonOnScreen'

/** Where the prompt menu opens: centred above the button, or below it in the upper half of the display. */
export function promptDropdownPlace(
  { button, workArea, prefersBelow }: ButtonOnScreen,
  menu: Size,
  onMac = isMac,
): Point {
  const gap = onMac ? 28 : 6
  const above = button.y - menu.height - gap
  const below = button.y + button.height + gap
  const bottom = workArea.y + workArea.height
  const opensBelow = prefersBelow ? below + menu.height <= bottom : above < workArea.y
  return {
    x: within(
      button.x + (button.width - menu.width) / 2,
      workArea.x + gap,
      workArea.x + workArea.width - menu.width - gap,
    ),
    y: within(opensBelow ? below : above + (onMac ? 8.5 : 0), workArea.y + gap, bottom - menu.height - gap),
  }
}

/** If the area is too small, the menu's top left corner stays visible. */
const within = (value: number, least: number, most: number) => Math.round(Math.max(least, Math.min(value, most)))
