/** Where the floating window stands: where the user left it, if that is to be remembered, else at the edge of the screen. */
import { getRememberPosition, getSavedPosition } from '../../services/settings/microphoneSettings'
import {
  BASE_BUTTON_WIDTH,
  BUTTON_HORIZONTAL_OFFSET,
  BUTTON_VERTICAL_OFFSET_IDLE,
  IDLE_BUTTON_HEIGHT,
  WINDOW_HEIGHT,
  WINDOW_WIDTH,
} from '../../shared/microphoneWindowLayout'
import { isMac } from '../../shared/operatingSystem'
import type { DisplayInfo, Point, Rectangle } from '../../shared/screen'

const ABOVE_THE_EDGE = 20
/** From the window's corner to the button's centre, which positions refer to. */
const CENTRE = {
  x: BUTTON_HORIZONTAL_OFFSET + BASE_BUTTON_WIDTH / 2,
  y: BUTTON_VERTICAL_OFFSET_IDLE + IDLE_BUTTON_HEIGHT / 2,
}

export function setupPlacement(): void {
  // On Windows the main process gives the window this size again with every move.
  window.desktopAPI.setMicrophoneWindowSize(WINDOW_WIDTH, WINDOW_HEIGHT)
  window.desktopAPI.onResetPosition(place)
  window.desktopAPI.onSettingsUpdate((_event, key, isOn) => {
    if (key === 'microphoneRememberPosition' && isOn === true) void returnToRememberedPlace()
  })
  void place()
}

/** Without a remembered place the button stays where it is. */
async function returnToRememberedPlace(): Promise<void> {
  const remembered = await rememberedPlace(getSavedPosition())
  if (remembered) window.desktopAPI.setMicrophoneWindowPosition(remembered.x, remembered.y)
}

async function place(): Promise<void> {
  try {
    const saved = getRememberPosition() ? getSavedPosition() : null
    const { x, y } = (await rememberedPlace(saved)) ?? defaultPlace(await window.desktopAPI.getPrimaryDisplay())
    window.desktopAPI.setMicrophoneWindowPosition(Math.round(x), Math.round(y))
  } catch (error) {
    console.error('The floating button stays where it is:', error)
  }
}

async function rememberedPlace(saved: Point | null): Promise<Point | null> {
  if (!saved) return null
  const displays = await window.desktopAPI.getDisplayBounds().catch(() => [])
  return isOnDisplay(saved, displays) ? saved : null
}

/** A display that was there when the position was saved may be gone. */
export function isOnDisplay(position: Point, displays: Rectangle[]): boolean {
  const x = position.x + CENTRE.x
  const y = position.y + CENTRE.y
  const isOn = (display: Rectangle) =>
    x >= display.x && x < display.x + display.width && y >= display.y && y < display.y + display.height
  return !displays.length || displays.some(isOn)
}

/** In the middle above the task bar; on macOS, whose dock changes its size, at the top edge. */
export function defaultPlace({ workArea, bounds }: DisplayInfo, onMac = isMac): Point {
  const bottom = workArea.y + workArea.height - ABOVE_THE_EDGE
  return {
    x: workArea.x + workArea.width / 2 - CENTRE.x,
    y: (onMac ? bounds.y : bottom - IDLE_BUTTON_HEIGHT) - BUTTON_VERTICAL_OFFSET_IDLE,
  }
}
