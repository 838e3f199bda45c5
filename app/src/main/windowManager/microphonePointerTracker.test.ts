/*
 * Checks when the pointer counts as near the floating window and which messages the tracker sends.
 * Fake timers drive the polling, while a mocked screen and a fake window supply the positions, so
 * each tick is predictable. The window's visibility is shared state that the test switches.
 */
import type { BrowserWindow } from 'electron'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { screen } from '../../../testing/electron'
import { createMicrophonePointerTracker, isPointNearBounds } from './microphonePointerTracker'

const BOUNDS = { x: 500, y: 900, width: 244, height: 75 }
const FAR = { x: 10, y: 10 }
const OVER = { x: 620, y: 930 }

// The margin is inclusive: on the left it reaches 500 - 48 = 452, and below 900 + 75 + 48 = 1023.
it.each([
  ['inside', OVER, true],
  ['48 pixels to the left', { x: 452, y: 930 }, true],
  ['49 pixels to the left', { x: 451, y: 930 }, false],
  ['48 pixels below', { x: 600, y: 1023 }, true],
  ['49 pixels below', { x: 600, y: 1024 }, false],
])('decides whether a pointer %s is near: %o, %s', (_case, point, isNear) => {
  expect(isPointNearBounds(point, BOUNDS)).toBe(isNear)
})

const send = vi.fn()
const state = { isVisible: true }
const window = {
  isDestroyed: () => false,
  isVisible: () => state.isVisible,
  getBounds: () => BOUNDS,
  webContents: { isDestroyed: () => false, send: (_name: string, update: unknown) => send(update) },
} as unknown as BrowserWindow

/** The messages that the page receives while the pointer stays there for that many ticks. */
function heardWith(pointer: { x: number; y: number }, ticks: number) {
  screen.getCursorScreenPoint.mockReturnValue(pointer)
  vi.advanceTimersByTime(100 * ticks)
  // splice empties the record, so each call returns only what was sent since the previous one.
  return send.mock.calls.splice(0).map(([update]) => update)
}

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

it('reports every tick near the window, leaving it once, and nothing while disabled or hidden', () => {
  const tracker = createMicrophonePointerTracker(() => window, { intervalMs: 100 })
  screen.getCursorScreenPoint.mockReturnValue(FAR)
  tracker.setEnabled(true)
  // Enabling twice must change nothing. A restart would forget the previous tick and report the
  // distant pointer a second time.
  tracker.setEnabled(true)
  // This one message comes from the immediate tick on enabling; the three timed ticks add none.
  expect(heardWith(FAR, 3)).toEqual([{ near: false }])
  expect(heardWith(OVER, 2)).toEqual(Array(2).fill({ near: true, cursor: OVER, bounds: BOUNDS }))
  expect(heardWith(FAR, 3)).toEqual([{ near: false }])
  state.isVisible = false
  expect(heardWith(OVER, 3)).toEqual([])
  state.isVisible = true
  tracker.setEnabled(false)
  expect(heardWith(OVER, 3)).toEqual([])
  expect(tracker.isEnabled()).toBe(false)
})
