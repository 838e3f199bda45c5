/** The button's position on the screen, for placing menus and notices beside it. */
import type { DisplayInfo, Point, Rectangle } from '../../shared/screen'

export interface ButtonOnScreen {
  button: Rectangle
  /** The display's area without the task bar, menu bar and dock. */
  workArea: Rectangle
  /** The button is in the upper half of its display, so there is more room below it. */
  prefersBelow: boolean
}

/** Returns undefined while the button is not rendered. */
export async function findButtonOnScreen(element: HTMLElement): Promise<ButtonOnScreen | undefined> {
  const [window_, display] = await Promise.all([
    window.desktopAPI.getMicrophoneWindowBounds(),
    window.desktopAPI.getMicrophoneDisplay(),
  ])
  const { x, y, width, height } = element.getBoundingClientRect()
  if (!window_ || !width || !height) return undefined
  const button = { x: window_.x + x, y: window_.y + y, width, height }
  return { button, workArea: display.workArea, prefersBelow: isInUpperHalf(button, display) }
}

function isInUpperHalf({ y, height }: Rectangle, { bounds, workArea }: DisplayInfo): boolean {
  return y + height / 2 < bounds.y + workArea.height / 2
}

/** The hover area extends past the button, so that it expands as the pointer approaches. */
const REACH = { x: 12, y: 14 }

export function isWithinReach({ x, y }: Point, button: Rectangle): boolean {
  return (
    x >= button.x - REACH.x &&
    x <= button.x + button.width + REACH.x &&
    y >= button.y - REACH.y &&
    y <= button.y + button.height + REACH.y
  )
}
