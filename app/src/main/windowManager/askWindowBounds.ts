/** Where the Ask window goes and how large it may be. */
import type { ResizeEdge } from '../../shared/ask'
import type { Rectangle, Size } from '../../shared/screen'

export const ASK_WINDOW_WIDTH = 420
export const ASK_WINDOW_MIN_HEIGHT = 120
const ASK_WINDOW_MAX_HEIGHT = 560
const ASK_WINDOW_MARGIN = 16
const ASK_WINDOW_MIN_USER_WIDTH = 320
const ASK_WINDOW_MIN_USER_HEIGHT = 200
const ASK_WINDOW_MINIMIZED_MIN_HEIGHT = 32
const ASK_WINDOW_MINIMIZED_MAX_HEIGHT = 120

/** The lower limit wins when the two cross, and stands in for anything that is not a number. */
const clamp = (value: number, min: number, max: number) =>
  Number.isFinite(value) ? Math.max(min, Math.min(Math.round(value), max)) : min

export const clampHeight = (contentHeight: number, minimized: boolean): number =>
  minimized
    ? clamp(contentHeight, ASK_WINDOW_MINIMIZED_MIN_HEIGHT, ASK_WINDOW_MINIMIZED_MAX_HEIGHT)
    : clamp(contentHeight, ASK_WINDOW_MIN_HEIGHT, ASK_WINDOW_MAX_HEIGHT)

/** At the top right, like a notification: visible, but away from the selection. */
export function topRightBounds(workArea: Rectangle, currentHeight: number, userSize?: Size): Rectangle {
  const width = userSize ? Math.min(userSize.width, workArea.width - 2 * ASK_WINDOW_MARGIN) : ASK_WINDOW_WIDTH
  const height = userSize ? Math.min(userSize.height, workArea.height - 2 * ASK_WINDOW_MARGIN) : currentHeight
  return {
    x: Math.round(workArea.x + workArea.width - width - ASK_WINDOW_MARGIN),
    y: Math.round(workArea.y + ASK_WINDOW_MARGIN),
    width: Math.round(width),
    height: Math.round(height),
  }
}

/** The edge opposite the dragged one stays where it is. */
export function resizedBounds(start: Rectangle, edge: ResizeEdge, dx: number, dy: number, workArea: Size): Rectangle {
  const growth = (forward: string, backward: string, delta: number) =>
    edge.includes(forward) ? delta : edge.includes(backward) ? -delta : 0
  const width = clamp(start.width + growth('e', 'w', dx), ASK_WINDOW_MIN_USER_WIDTH, workArea.width)
  const height = clamp(start.height + growth('s', 'n', dy), ASK_WINDOW_MIN_USER_HEIGHT, workArea.height)
  return {
    x: edge.includes('w') ? start.x + start.width - width : start.x,
    y: edge.includes('n') ? start.y + start.height - height : start.y,
    width,
    height,
  }
}
