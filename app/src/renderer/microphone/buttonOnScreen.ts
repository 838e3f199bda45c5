/** Where the button stands on the screen, for all that opens beside it. */
import type { DisplayInfo, Point, Rectangle } from '../../shared/screen'

export interface ButtonOnScreen {
  button: Rectangle
  /** The display's part without task bar, menu bar and dock. */
  workArea: Rectangle
  /** The button stands in the upper half of its display, so that there is more room under it. */
  prefersBelow: boolean
}

/** Nothing while the button is not drawn. */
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

/** Beyond the button itself, so that a pointer on its way there already finds it ready. */
const REACH = { x: 12, y: 14 }

export function isWithinReach({ x, y }: Point, button: Rectangle): boolean {
  return (
    x >= button.x - REACH.x &&
    x <= button.x + button.width + REACH.x &&
    y >= button.y - REACH.y &&
    y <= button.y + button.height + REACH.y
  )
}
