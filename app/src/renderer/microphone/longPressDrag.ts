/**
 * Lets the user drag the button after a long press. The window follows the screen cursor, because the page's pointer events
 * are relative to a window that is itself moving.
 */
import type { PointerEvent } from 'react'
import { getRememberPosition, savePosition } from '../../services/settings/microphoneSettings'
import type { Point, Rectangle } from '../../shared/screen'
import { wait } from '../../utils/wait'
import type { MicrophoneStore } from './microphoneState'
import { createTimer } from './timer'

const LONG_PRESS_MS = 500
const MIN_DISTANCE = 3
const FOLLOW_EVERY_MS = 16
const CROSSED_MS = 150
/** Releasing a drag is followed by a click event. */
const CLICK_ARRIVES_MS = 120
const NARROW_MARGIN = 16

interface Press extends Point {
  pointerId: number
}

export type LongPressDrag = ReturnType<typeof createLongPressDrag>

export function createLongPressDrag(store: MicrophoneStore, getButton: () => HTMLElement | null) {
  const longPress = createTimer()
  const crossed = createTimer()
  const click = createTimer()
  let press: Press | undefined
  /** The cursor position when drag mode began. Reading it after the cursor moves would be too late. */
  let grip: Promise<Point> | undefined
  /** True during a drag and for the click that follows it. */
  let isClickBlocked = false
  let isCrossing = false

  function endPress(): void {
    longPress.stop()
    press = undefined
    // A running drag clears drag mode itself, once the window is in place.
    if (store.get().isDragModeOn && !store.get().isDragging) store.set({ isDragModeOn: false })
  }
  window.addEventListener('pointerup', endPress, true)
  window.addEventListener('pointercancel', endPress)
  window.addEventListener('blur', endPress)

  async function drag(): Promise<void> {
    isClickBlocked = true
    click.stop()
    store.set({ isDragging: true })
    try {
      await followCursor()
    } catch (error) {
      console.error('The floating button cannot be dragged:', error)
    }
    crossed.stop()
    isCrossing = false
    store.set({ isDragging: false, isDragModeOn: false, isCrossingDisplays: false })
    click.start(CLICK_ARRIVES_MS, () => {
      isClickBlocked = false
    })
  }

  async function followCursor(): Promise<void> {
    const api = window.desktopAPI
    const [start, bounds, displays] = await Promise.all([
      grip,
      api.getMicrophoneWindowBounds(),
      api.getDisplayBounds().catch(() => []),
    ])
    if (!bounds || !start) return
    const width = displays.length > 1 ? narrowWidth(bounds.width) : bounds.width
    const shift = Math.round((bounds.width - width) / 2)
    const origin = { ...bounds, x: bounds.x + shift, width }
    if (shift) {
      api.setMicrophoneWindowSize(width, bounds.height)
      api.setMicrophoneWindowPosition(origin.x, origin.y)
    }

    let place: Point = origin
    while (press) {
      const cursor = await api.getMouseCursorPosition()
      const next = { x: Math.round(origin.x + cursor.x - start.x), y: Math.round(origin.y + cursor.y - start.y) }
      if (next.x !== place.x || next.y !== place.y) {
        place = next
        showCrossing(isOnSeveral({ ...origin, ...place }, displays))
        api.setMicrophoneWindowPosition(place.x, place.y)
      }
      await wait(FOLLOW_EVERY_MS)
    }

    // The main process may have clamped the window to the screen.
    const end = (await api.getMicrophoneWindowBounds()) ?? { ...origin, ...place }
    if (shift) {
      api.setMicrophoneWindowSize(bounds.width, bounds.height)
      api.setMicrophoneWindowPosition(end.x - shift, end.y)
    }
    if (getRememberPosition()) savePosition(end.x - shift, end.y)
  }

  /** A narrower window spans two displays for less of the drag. */
  function narrowWidth(full: number): number {
    const button = getButton()?.getBoundingClientRect().width
    return button ? Math.min(Math.ceil(button) + NARROW_MARGIN, full) : full
  }

  function showCrossing(isCrossingDisplays: boolean): void {
    if (isCrossingDisplays === isCrossing) return
    isCrossing = isCrossingDisplays
    crossed.start(isCrossing ? 0 : CROSSED_MS, () => store.set({ isCrossingDisplays }))
  }

  return {
    isClickBlocked: () => isClickBlocked,
    /** Attach these to the draggable element. */
    handlers: {
      onPointerDown({ button, pointerId, screenX: x, screenY: y, target }: PointerEvent) {
        if (button !== 0) return
        press = { pointerId, x, y }
        const held = target as Element
        // Without capture, a fast movement leaves the small window and the release is never received.
        held.setPointerCapture(pointerId)
        longPress.start(LONG_PRESS_MS, () => {
          grip = window.desktopAPI.getMouseCursorPosition()
          store.set({ isDragModeOn: true })
        })
      },
      onPointerMove({ pointerId, screenX, screenY }: PointerEvent) {
        const { isDragModeOn, isDragging } = store.get()
        if (!isDragModeOn || isDragging || press?.pointerId !== pointerId) return
        if (Math.hypot(screenX - press.x, screenY - press.y) >= MIN_DISTANCE) void drag()
      },
    },
  }
}

function isOnSeveral({ x, y, width, height }: Rectangle, displays: Rectangle[]): boolean {
  const touched = displays.filter(
    (display) =>
      x < display.x + display.width &&
      x + width > display.x &&
      y < display.y + display.height &&
      y + height > display.y,
  )
  return touched.length > 1
}
