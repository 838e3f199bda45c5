/*
 * Runs the long-press drag against a simulated page with fake timers. The helpers press, wait out
 * the long press and move the pointer; after that they change the cursor position that the page
 * reports, because a running drag polls that position and ignores pointer movements. The tests
 * then compare the window calls that the page recorded with the state in the store. Each test gets
 * its own page, store and drag.
 */
import type { PointerEvent } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openButtonPage } from '../../../testing/testBridge'
import { getSavedPosition, setRememberPosition } from '../../services/settings/microphoneSettings'
import { createButtonActions } from './buttonActions'
import { createLongPressDrag, type LongPressDrag } from './longPressDrag'
import { createMicrophoneStore, type MicrophoneStore } from './microphoneState'

vi.mock('../../services/analytics', () => ({ logAnalyticsEvent: vi.fn() }))

const one = { x: 0, y: 0, width: 1920, height: 1080 }
const beside = { ...one, x: 1920 }
const bounds = { x: 800, y: 900, width: 244, height: 48 }

let page: ReturnType<typeof openButtonPage>
let store: MicrophoneStore
let drag: LongPressDrag
const button = { getBoundingClientRect: () => ({ width: 150 }) } as HTMLElement
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const told = (name: string) => page.told.filter(([call]) => call === name).map(([, ...args]) => args)

beforeEach(() => {
  vi.useFakeTimers()
  page = openButtonPage({
    getMouseCursorPosition: { x: 900, y: 920 },
    getMicrophoneWindowBounds: bounds,
    getDisplayBounds: [one],
  })
  store = createMicrophoneStore()
  // The page must be open by now, because createLongPressDrag adds its listeners to window
  // immediately.
  drag = createLongPressDrag(store, () => button)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const pointer = (screenX: number, screenY: number, pressed = 0) =>
  ({ pointerId: 1, button: pressed, screenX, screenY, target: { setPointerCapture() {} } }) as unknown as PointerEvent
const release = () => page.page.dispatchEvent(new Event('pointerup'))

async function startDrag() {
  drag.handlers.onPointerDown(pointer(900, 920))
  await pass(500)
  // Exactly 3 pixels, the shortest movement that starts a drag.
  drag.handlers.onPointerMove(pointer(903, 920))
  // Lets the pending answers arrive, so that the drag knows its starting values before the cursor
  // moves.
  await pass(0)
}

async function moveCursor(x: number, y: number) {
  page.answers.getMouseCursorPosition = { x, y }
  // Longer than the 16 ms between two readings of the cursor, so the drag sees the new position.
  await pass(20)
}

it('follows the cursor, and saves the final position if that setting is on', async () => {
  setRememberPosition(true)
  await startDrag()
  await moveCursor(1000, 820)
  await moveCursor(1000, 820)
  // The cursor went 100 right and 100 up from 900, 920, so the window goes from 800, 900 to 900,
  // 800. Repeating the same position sends no second call.
  expect(told('setMicrophoneWindowPosition')).toEqual([[900, 800]])
  // The saved position comes from the bounds reported after the release, not from the last
  // position that was requested.
  page.answers.getMicrophoneWindowBounds = { ...bounds, x: 900, y: 800 }
  release()
  await pass(20)
  expect([store.get().isDragging, store.get().isDragModeOn]).toEqual([false, false])
  expect(getSavedPosition()).toEqual({ x: 900, y: 800 })
  await moveCursor(0, 0)
  expect(told('setMicrophoneWindowPosition')).toHaveLength(1)
})

it.each([
  ['a press that is too short', 0, 499, 50],
  ['a tiny movement', 0, 500, 2],
  ['another mouse button', 2, 500, 50],
])('is not started by %s', async (_, pressed, ms, distance) => {
  drag.handlers.onPointerDown(pointer(900, 920, pressed))
  await pass(ms)
  drag.handlers.onPointerMove(pointer(900 + distance, 920))
  release()
  await pass(20)
  expect([store.get().isDragging, store.get().isDragModeOn, told('setMicrophoneWindowPosition')]).toEqual([
    false,
    false,
    [],
  ])
})

it('narrows the window with two displays, restores its width, and hides the button while it spans both', async () => {
  page.answers.getDisplayBounds = [one, beside]
  await startDrag()
  // The window shrinks to the button's 150 pixels plus a margin of 16. It moves right by half the
  // difference, (244 - 166) / 2 = 39, so that its centre stays in place.
  expect([told('setMicrophoneWindowSize'), told('setMicrophoneWindowPosition')]).toEqual([[[166, 48]], [[839, 900]]])
  // The window now reaches from 1839 to 2005, across the border between the displays at 1920.
  await moveCursor(1900, 920)
  expect(store.get().isCrossingDisplays).toBe(true)
  await moveCursor(2300, 920)
  await pass(150)
  expect(store.get().isCrossingDisplays).toBe(false)
  page.answers.getMicrophoneWindowBounds = { x: 2239, y: 900, width: 166, height: 48 }
  release()
  await pass(20)
  // The full width returns, and the 39 pixels are taken off again: 2239 - 39 = 2200.
  expect([told('setMicrophoneWindowSize').at(-1), told('setMicrophoneWindowPosition').at(-1)]).toEqual([
    [244, 48],
    [2200, 900],
  ])
})

it('does not count as a click, and a second click is ignored while the first is pending', async () => {
  const actions = createButtonActions(store, { getButton: () => button, drag, quiet() {} })
  const toggled = () => told('toggleIsRecording').length
  await startDrag()
  release()
  void actions.toggle()
  // Clicks stay blocked for 120 ms after the drag ends, so the next one still falls within that
  // time. The 200 ms after it outlast the block.
  await pass(60)
  void actions.toggle()
  await pass(200)
  expect(toggled()).toBe(0)
  void actions.toggle()
  void actions.toggle()
  expect(toggled()).toBe(1)
})
