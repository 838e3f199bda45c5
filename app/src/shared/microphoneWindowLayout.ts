/**
 * The geometry of the floating microphone window, in device-independent pixels. It is used to size the window, to place
 * the button in it, and to correct remembered positions.
 */
import { isMac } from './operatingSystem'

export const BASE_BUTTON_WIDTH = 150
/** On macOS a pill 36 pixels high was clipped at the bottom. */
const EXPANDED_BUTTON_HEIGHT = isMac ? 40 : 36
export const IDLE_BUTTON_HEIGHT = 14
/** Room for borders and shadows. It is small on macOS, so that the button can sit close to the top of the screen. */
const BUTTON_VERTICAL_BUFFER = isMac ? 4 : 8
const BUTTON_CONTAINER_HEIGHT = EXPANDED_BUTTON_HEIGHT + BUTTON_VERTICAL_BUFFER

const WINDOW_HORIZONTAL_PADDING = 12
const WINDOW_VERTICAL_PADDING = isMac ? 0 : 2

/** Notices have their own window, so this one reserves no room for them. */
export const MAX_TOAST_WIDTH = 420
const TOAST_RESERVED_HEIGHT = 0
const TOAST_GAP = 0

/** Fits the cancel and confirm buttons plus the longest translation of "Drag me". */
const MAX_PILL_WIDTH = 220
/**
 * No wider than the pill: a wide window straddles two displays for longer while it is dragged, and macOS redraws it
 * when their scales differ.
 */
const CONTENT_WIDTH = Math.max(BASE_BUTTON_WIDTH, MAX_PILL_WIDTH)
const CONTENT_HEIGHT = BUTTON_CONTAINER_HEIGHT + TOAST_RESERVED_HEIGHT + TOAST_GAP

export const WINDOW_WIDTH = CONTENT_WIDTH + 2 * WINDOW_HORIZONTAL_PADDING
export const WINDOW_HEIGHT = CONTENT_HEIGHT + 2 * WINDOW_VERTICAL_PADDING
/** The window's former width. Remembered positions that have no width refer to it. */
export const LEGACY_WINDOW_WIDTH = 444

/** From the window's corner to the corner of the idle pill. The pill's centre is what positions refer to. */
export const BUTTON_HORIZONTAL_OFFSET = WINDOW_HORIZONTAL_PADDING + (CONTENT_WIDTH - BASE_BUTTON_WIDTH) / 2
const BUTTON_VERTICAL_OFFSET_ACTIVE = WINDOW_VERTICAL_PADDING + TOAST_RESERVED_HEIGHT + TOAST_GAP
export const BUTTON_VERTICAL_OFFSET_IDLE =
  BUTTON_VERTICAL_OFFSET_ACTIVE + (EXPANDED_BUTTON_HEIGHT - IDLE_BUTTON_HEIGHT) / 2
