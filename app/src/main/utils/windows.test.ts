import type { BrowserWindow } from 'electron'
import { expect, it } from 'vitest'
import { runOn } from '../../../testing/platform'
import { bringToFront } from './windows'

it.each([
  ['darwin', ['show', 'focus']],
  ['win32', ['focus']],
])('brings a visible window in front of other programs on %s', (platform, expected) => {
  runOn(platform)
  const calls: string[] = []
  const window = {
    isDestroyed: () => false,
    isMinimized: () => false,
    isVisible: () => true,
    show: () => calls.push('show'),
    focus: () => calls.push('focus'),
  }
  bringToFront(window as unknown as BrowserWindow)
  expect(calls).toEqual(expected)
})
