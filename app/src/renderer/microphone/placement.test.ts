/*
 * Checks where the button's window is placed: the default position for different work areas, the
 * test for whether a position is still on a display, and the reset. The first two are plain
 * calculations, while the reset runs against a simulated page that records the window calls.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openButtonPage } from '../../../testing/testBridge'
import { getSavedPosition, savePosition, setRememberPosition } from '../../services/settings/microphoneSettings'
import { defaultPlace, isOnDisplay, setupPlacement } from './placement'

afterEach(() => vi.unstubAllGlobals())

const screen = (workArea: { x: number; y: number; width: number; height: number }) => ({
  bounds: { x: 0, y: 0, width: 1920, height: 1080 },
  workArea,
  workAreaSize: workArea,
})

// Horizontally the centre of the work area counts, not that of the display: 60 + 1860 / 2 - 122 =
// 868 beside a task bar at the left.
it.each([
  ['above a task bar at the bottom', { x: 0, y: 0, width: 1920, height: 1040 }, false, { x: 838, y: 993 }],
  ['beside one at the left', { x: 60, y: 0, width: 1860, height: 1080 }, false, { x: 868, y: 1033 }],
  ['at the top edge on macOS', { x: 0, y: 25, width: 1920, height: 1000 }, true, { x: 838, y: -13 }],
])('is centred by default, %s', (_, workArea, onMac, place) => {
  expect(defaultPlace(screen(workArea), onMac)).toEqual(place)
})

// The deciding point lies 122 pixels right of the window's left edge. At -122 it is at 0, still on
// the display; at 1798 it is at 1920, just past the last pixel.
it.each([
  [{ x: -122, y: -20 }, true],
  [{ x: -123, y: 0 }, false],
  [{ x: 1797, y: 0 }, true],
  [{ x: 1798, y: 0 }, false],
])('with the window at %j the button is on the screen: %s', (position, isOn) => {
  expect(isOnDisplay(position, [{ x: 0, y: 0, width: 1920, height: 1080 }])).toBe(isOn)
  // With no displays reported, any position is accepted.
  expect(isOnDisplay(position, [])).toBe(true)
})

it('returns to the default position when asked to, also if it remembers another', async () => {
  const display = screen({ x: 0, y: 0, width: 1920, height: 1040 })
  const page = openButtonPage({ getDisplayBounds: [display.bounds], getPrimaryDisplay: display })
  const places = () => page.told.filter(([name]) => name === 'setMicrophoneWindowPosition').map(([, ...place]) => place)
  setRememberPosition(true)
  savePosition(200, 300)
  setupPlacement()
  // The window is moved asynchronously, so the test waits for the remembered position before it
  // asks for the reset.
  await vi.waitFor(() => expect(places()).toEqual([[200, 300]]))

  page.send('onResetPosition')
  await vi.waitFor(() => expect(places().at(-1)).toEqual([838, 993]))
  expect(getSavedPosition()).toBeNull()
})
