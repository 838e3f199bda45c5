/*
 * Creates five floating windows on a simulated macOS, with a fake BrowserWindow that records the
 * options it receives, and checks that they are panels that cannot go full screen.
 */
import type { BrowserWindowConstructorOptions } from 'electron'
import { expect, it, vi } from 'vitest'
import { runOn } from '../../../testing/platform'

it('gives no floating window on macOS a full-screen space of its own', async () => {
  vi.spyOn(console, 'log').mockReturnValue()
  const created: BrowserWindowConstructorOptions[] = []
  /** A window on which every call succeeds. */
  const window: object = new Proxy(() => {}, { get: () => window, apply: () => window })
  vi.doMock('electron', async () => ({
    ...(await import('../../../testing/electron')),
    // Must be an ordinary function, because an arrow function cannot be called with new. The
    // object it returns replaces the new instance.
    BrowserWindow: function BrowserWindow(options: BrowserWindowConstructorOptions) {
      created.push(options)
      return window
    },
  }))
  // Has to come before the import, since the shared options read the platform while their module
  // loads.
  runOn('darwin')
  const windows = await import('.')
  windows.createMicrophoneWindow()
  windows.ensureTooltipWindow()
  windows.ensurePromptDropdownWindow()
  windows.ensurePromptSubmenuWindow()
  const { ensureAskWindow } = await import('./askWindowHandler')
  ensureAskWindow()
  expect(created.map(({ type, fullscreenable }) => [type, fullscreenable])).toEqual(Array(5).fill(['panel', false]))
})
