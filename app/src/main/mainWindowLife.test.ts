/*
 * Plays Electron's window events on plain emitters and counts the calls that the handlers make in
 * return. Time is faked, so the ten-second crash limit and the deferred reload run without
 * waiting.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { hideMainWindowInsteadOfClosing, reloadMainPageAfterCrash } from './mainWindowLife'
import { setIsQuitting } from './quitting'

vi.mock('electron', () => ({ Menu: {} }))

function standIn() {
  const page = Object.assign(new EventEmitter(), { reload: vi.fn() })
  const window = Object.assign(new EventEmitter(), { webContents: page, hide: vi.fn(), isDestroyed: () => false })
  return { page, window, asWindow: window as unknown as BrowserWindow }
}

beforeEach(() => {
  vi.useFakeTimers()
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {})
})
// The quitting flag is shared by the whole module, so a test that sets it would change the next
// one.
afterEach(() => {
  vi.useRealTimers()
  setIsQuitting(false)
})

it('loads a crashed page again, but not after a second crash within ten seconds', () => {
  const { page, asWindow } = standIn()
  reloadMainPageAfterCrash(asWindow)
  const reloadsAfterCrash = () => {
    page.emit('render-process-gone', {}, { reason: 'crashed' })
    // The reload is deferred with `setImmediate`, which the fake clock runs only when it advances.
    vi.advanceTimersByTime(1)
    return page.reload.mock.calls.length
  }
  expect(reloadsAfterCrash()).toBe(1)
  // The second crash comes 10,001 ms after the first and is reloaded. The third comes 9,001 ms
  // after the second, so the count stays at 2.
  vi.advanceTimersByTime(10_000)
  expect(reloadsAfterCrash()).toBe(2)
  vi.advanceTimersByTime(9_000)
  expect(reloadsAfterCrash()).toBe(2)
})

it('hides the window that the user closes, and lets it close when the application quits', () => {
  const { window, asWindow } = standIn()
  hideMainWindowInsteadOfClosing(asWindow)
  const event = { preventDefault: vi.fn() }
  window.emit('close', event)
  expect([event.preventDefault.mock.calls.length, window.hide.mock.calls.length]).toEqual([1, 1])
  setIsQuitting(true)
  window.emit('close', event)
  // Unchanged counts mean that the second close was neither prevented nor turned into hiding.
  expect([event.preventDefault.mock.calls.length, window.hide.mock.calls.length]).toEqual([1, 1])
})
