/*
 * Checks the recovery of the floating window on a simulated Windows, using a fake window whose
 * bounds are a plain object shared with the test. A test displaces or resizes the window by
 * writing to that object, then calls the recovery directly or triggers it through the fake clock
 * and the display events. Reading the same object afterwards shows whether the window was put
 * back.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { screen } from '../../../testing/electron'
import type { Rectangle } from '../../shared/screen'
import { moveKeepingSize, resizeInPlace } from './microphoneWindowBounds'
import { keepMicrophoneWindowRecoverable, startWindowsRecoveryWatchdog } from './microphoneWindowRecovery'

const onPlatform = (platform: NodeJS.Platform) => vi.spyOn(process, 'platform', 'get').mockReturnValue(platform)

function createWindow(bounds: Rectangle) {
  const place = (change: Partial<Rectangle>) => void Object.assign(bounds, change)
  const members = {
    isDestroyed: () => false,
    setAlwaysOnTop: vi.fn(),
    moveTop: vi.fn(),
    // Returns a copy, so that a caller's earlier measurement does not change when the window
    // moves.
    getBounds: () => ({ ...bounds }),
    setBounds: place,
    setPosition: (x: number, y: number) => place({ x, y }),
    setSize: (width: number, height: number) => place({ width, height }),
  }
  return { bounds, window: Object.assign(new EventEmitter(), members) as unknown as BrowserWindow }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it('restores the size on Windows with every move, and when it has drifted', () => {
  onPlatform('win32')
  const { bounds, window } = createWindow({ x: 0, y: 0, width: 244, height: 48 })
  // The fraction is deliberate: the later expectations show that the intended width becomes 300.
  resizeInPlace(window, 299.6, 48)
  // One pixel off the intended 300 is within the tolerance and stays. The 302 below differs by two
  // and is corrected.
  Object.assign(bounds, { width: 301 })
  keepMicrophoneWindowRecoverable(window, 'test')
  expect(bounds.width).toBe(301)
  Object.assign(bounds, { width: 302 })
  keepMicrophoneWindowRecoverable(window, 'test')
  expect(bounds).toEqual({ x: 0, y: 0, width: 300, height: 48 })
  Object.assign(bounds, { width: 303 })
  // A move writes the size as well, without a tolerance check, so 303 becomes 300 again.
  moveKeepingSize(window, 5, 6)
  expect(bounds).toEqual({ x: 5, y: 6, width: 300, height: 48 })
})

it('checks the window on Windows at every display change and periodically, until it closes', () => {
  onPlatform('win32')
  const { bounds, window } = createWindow({ x: 0, y: 0, width: 300, height: 48 })
  startWindowsRecoveryWatchdog(window)
  const recoversAfter = (happening: () => void) => {
    // Puts the window far off screen before every check, so that an earlier recovery cannot make a
    // later one pass.
    bounds.x = -5000
    happening()
    return bounds.x === -145
  }
  expect(recoversAfter(() => vi.advanceTimersByTime(14_999))).toBe(false)
  expect(recoversAfter(() => vi.advanceTimersByTime(1))).toBe(true)
  expect(recoversAfter(() => screen.emit('display-removed'))).toBe(true)
  // The clock is now at 16 seconds and the next periodic check is due at 30, so only the delayed
  // check after the display change can have moved the window.
  expect(recoversAfter(() => vi.advanceTimersByTime(1000))).toBe(true)
  window.emit('closed')
  expect(recoversAfter(() => screen.emit('display-removed'))).toBe(false)
  // A minute would contain four periodic checks if the interval were still running.
  expect(recoversAfter(() => vi.advanceTimersByTime(60_000))).toBe(false)
})
