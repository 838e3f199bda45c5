/*
 * Drives the crash handler with a bare event emitter as the page and a fake clock, and counts the
 * reloads.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { reloadPageAfterCrash } from './reloadPageAfterCrash'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
})

// The crashes come at 0, 10,001 and 19,002 ms. The second is outside the ten seconds; the third
// follows it by 9,001 ms and adds no reload. The extra millisecond after a crash lets the pending
// `setImmediate` run.
it('reloads a crashed page, but not after a second crash within ten seconds', () => {
  const page = Object.assign(new EventEmitter(), { reload: vi.fn() })
  const window = { webContents: page, isDestroyed: () => false }
  reloadPageAfterCrash(window as unknown as BrowserWindow, 'Main window')
  const reloadsAfterCrash = () => {
    page.emit('render-process-gone', {}, { reason: 'crashed' })
    vi.advanceTimersByTime(1)
    return page.reload.mock.calls.length
  }
  expect(reloadsAfterCrash()).toBe(1)
  vi.advanceTimersByTime(10_000)
  expect(reloadsAfterCrash()).toBe(2)
  vi.advanceTimersByTime(9_000)
  expect(reloadsAfterCrash()).toBe(2)
})
