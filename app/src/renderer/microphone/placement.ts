/** Places the floating window at its saved position if that setting is on, otherwise at the edge of the screen. */
import { clearSavedPosition, getRememberPosition, getSavedPosition } from '../../services/settings/microphoneSettings'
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
/** The offset from the window's corner to the button's centre, which is the reference point for placement. */
const CENTRE = {
  x: BUTTON_HORIZONTAL_OFFSET + BASE_BUTTON_WIDTH / 2,
  y: BUTTON_VERTICAL_OFFSET_IDLE + IDLE_BUTTON_HEIGHT / 2,
}

export function setupPlacement(): void {
  // On Windows the main process reapplies this size on every move.
  window.desktopAPI.setMicrophoneWindowSize(WINDOW_WIDTH, WINDOW_HEIGHT)
  window.desktopAPI.onResetPosition(() => {
    clearSavedPosition()
    void place()
  })
  window.desktopAPI.onSettingsUpdate((_event, key, isOn) => {
    if (key === 'microphoneRememberPosition' && isOn === true) void returnToRememberedPlace()
  })
  void place()
}

/** Without a saved position the button stays where it is. */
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
    console.error('The floating button could not be placed:', error)
  }
}

async function rememberedPlace(saved: Point | null): Promise<Point | null> {
  if (!saved) return null
  const displays = await window.desktopAPI.getDisplayBounds().catch(() => [])
  return isOnDisplay(saved, displays) ? saved : null
}

/** The display may have been disconnected since the position was saved. */
export function isOnDisplay(position: Point, displays: Rectangle[]): boolean {
  const x = position.x + CENTRE.x
  const y = position.y + CENTRE.y
  const isOn = (display: Rectangle) =>
    x >= display.x && x < display.x + display.width && y >= display.y && y < display.y + display.height
  return !displays.length || displays.some(isOn)
}

/** Centred above the task bar. On macOS, where the dock changes size, at the top edge. */
export function defaultPlace({ workArea, bounds }: DisplayInfo, onMac = isMac): Point {
  const bottom = workArea.y + workArea.height - ABOVE_THE_EDGE
  return {
    x: workArea.x + workArea.width / 2 - CENTRE.x,
    y: (onMac ? bounds.y : bottom - IDLE_BUTTON_HEIGHT) - BUTTON_VERTICAL_OFFSET_IDLE,
  }
}
