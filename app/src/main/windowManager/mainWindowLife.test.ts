/*
 * Checks how the main window hides, closes and reports its visibility. An event emitter with a few
 * mocked methods stands in for the Electron window: each test attaches the real handlers, emits
 * the window's events by hand and looks at the calls that follow. The quitting flag lives in a
 * shared module, so it is reset after each test.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { setIsQuitting } from '../lifecycle/quitting'
import { hideMainWindowInsteadOfClosing, reportWhetherHidden } from './mainWindowLife'

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue()
})
afterEach(() => setIsQuitting(false))

it('hides the window that the user closes, and lets it close when the application quits', () => {
  const window = Object.assign(new EventEmitter(), { hide: vi.fn() })
  hideMainWindowInsteadOfClosing(window as unknown as BrowserWindow)
  const event = { preventDefault: vi.fn() }
  window.emit('close', event)
  expect([event.preventDefault.mock.calls.length, window.hide.mock.calls.length]).toEqual([1, 1])
  setIsQuitting(true)
  window.emit('close', event)
  // Still one call each: the second close was neither prevented nor turned into hiding.
  expect([event.preventDefault.mock.calls.length, window.hide.mock.calls.length]).toEqual([1, 1])
})

it('leaves full screen on macOS before it hides the window', () => {
  runOn('darwin')
  const window = Object.assign(new EventEmitter(), { hide: vi.fn(), isFullScreen: () => true, setFullScreen: vi.fn() })
  hideMainWindowInsteadOfClosing(window as unknown as BrowserWindow)
  window.emit('close', { preventDefault() {} })
  expect(window.setFullScreen).toHaveBeenCalledExactlyOnceWith(false)
  // Closing only starts the way out of full screen; hiding has to wait for the event emitted
  // below.
  expect(window.hide).not.toHaveBeenCalled()
  window.emit('leave-full-screen')
  expect(window.hide).toHaveBeenCalledOnce()
})

it('tells the page when its window is hidden or minimised, and when it is back', () => {
  const send = vi.fn()
  const state = { isVisible: true, isMinimized: false }
  const window = Object.assign(new EventEmitter(), {
    isVisible: () => state.isVisible,
    isMinimized: () => state.isMinimized,
    isDestroyed: () => false,
    webContents: Object.assign(new EventEmitter(), { isDestroyed: () => false, send }),
  })
  reportWhetherHidden(window as unknown as BrowserWindow)
  for (const [event, change] of [
    ['hide', { isVisible: false }],
    ['show', { isVisible: true }],
    ['minimize', { isMinimized: true }],
    ['restore', { isMinimized: false }],
    ['hide', { isVisible: false }],
  ] as const) {
    // The state must change before the event, because the handler ignores which event came and
    // reads both values afresh.
    Object.assign(state, change)
    window.emit(event)
  }
  window.webContents.emit('did-finish-load')
  // The first five values answer the five window events. The sixth comes from the page load, which
  // repeats true because the window was last hidden.
  expect(send.mock.calls.map(([, isHidden]) => isHidden)).toEqual([true, false, true, false, true, true])
})
