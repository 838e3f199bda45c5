import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { setIsQuitting } from '../lifecycle/quitting'
import { hideMainWindowInsteadOfClosing } from './mainWindowLife'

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
  expect([event.preventDefault.mock.calls.length, window.hide.mock.calls.length]).toEqual([1, 1])
})

it('leaves full screen on macOS before it hides the window', () => {
  runOn('darwin')
  const window = Object.assign(new EventEmitter(), { hide: vi.fn(), isFullScreen: () => true, setFullScreen: vi.fn() })
  hideMainWindowInsteadOfClosing(window as unknown as BrowserWindow)
  window.emit('close', { preventDefault() {} })
  expect(window.setFullScreen).toHaveBeenCalledExactlyOnceWith(false)
  expect(window.hide).not.toHaveBeenCalled()
  window.emit('leave-full-screen')
  expect(window.hide).toHaveBeenCalledOnce()
})
