/*
 * Checks the size of the microphone window and the place of its idle button on macOS and Windows.
 */
import { expect, it, vi } from 'vitest'
import { runOn } from '../../testing/platform'

it.each([
  ['darwin', 44],
  ['win32', 48],
] as const)('on %s the window is 244 by %i, with the idle button at the same position', async (platform, height) => {
  runOn(platform)
  // The layout computes its constants while it loads, so each platform needs a fresh import after
  // the switch.
  vi.resetModules()
  const layout = await import('./microphoneWindowLayout')
  expect([layout.WINDOW_WIDTH, layout.WINDOW_HEIGHT]).toEqual([244, height])
  const centre = [
    layout.BUTTON_HORIZONTAL_OFFSET + layout.BASE_BUTTON_WIDTH / 2,
    layout.BUTTON_VERTICAL_OFFSET_IDLE + layout.IDLE_BUTTON_HEIGHT / 2,
  ]
  // Across, 12 + 35 + 75 = 122. Down, 0 + 13 + 7 on macOS and 2 + 11 + 7 on Windows both give 20.
  expect(centre).toEqual([122, 20])
})
