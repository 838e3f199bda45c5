/*
 * Follows the watch on the macOS Accessibility permission through simulated seconds and checks the
 * order in which it updates the listener and stops the key hook. The replaced modules write each
 * step into one shared list, and messages to windows are collected in another. A test starts the
 * watch, changes what the system answers, and advances the clock past the next check.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { systemPreferences } from '../../../testing/electron'
import { runOn } from '../../../testing/platform'
import { sent } from '../../../testing/testChannels'
import { mac } from '../../../testing/testMacCalls'
import { watchAccessibilityPermission } from './accessibilityWatch'

const happened = vi.hoisted(() => [] as string[])
/**
 * Sets how long the replaced hook takes to stop. Nothing resets it between tests, so a later test
 * has to allow for the time set by an earlier one.
 */
const { getAuthState, stopping } = vi.hoisted(() => ({ getAuthState: vi.fn(), stopping: { forMs: 0 } }))
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
vi.mock('../signIn/signInGate', () => ({ getAuthState }))
vi.mock('../shortcutHandler', () => ({ updateDoubleTapListener: () => happened.push('update') }))
vi.mock('../utils/macCalls', () => import('../../../testing/testMacCalls'))
vi.mock('./keyHook', () => ({
  async stopMacKeyHook() {
    happened.push('stop')
    // Gives the watch a chance to go on too early. The second entry shows that it waited.
    await new Promise((resolve) => setTimeout(resolve, stopping.forMs))
    happened.push('stopped')
  },
}))

const trust = (isTrusted: boolean) => systemPreferences.isTrustedAccessibilityClient.mockReturnValue(isTrusted)

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'log').mockReturnValue()
  happened.length = 0
  sent.length = 0
})
afterEach(() => {
  // The watch never ends on macOS. Leaving the fake clock strands its pending wait, so it does not
  // run on into the next test.
  vi.useRealTimers()
})

it.each([
  ['authenticated', [[['microphone'], 'transcription-status', 'accessibility-withdrawn']]],
  ['locked', []],
])('stops the hook when the permission is withdrawn, and tells a user who is signed in: %s', async (state, notices) => {
  runOn('darwin')
  getAuthState.mockReturnValue(state)
  // Not awaited, because this promise never resolves here. The watch reads the permission at once,
  // so the withdrawal has to come after this call.
  void watchAccessibilityPermission()
  await vi.advanceTimersByTimeAsync(5000)
  expect(happened).toEqual([])
  trust(false)
  await vi.advanceTimersByTimeAsync(5000)
  expect(happened).toEqual(['update', 'stop', 'stopped'])
  expect(sent).toEqual(notices)
})

it('starts the hook again only after it has stopped', async () => {
  runOn('darwin')
  // The check at 1000 ms sees the withdrawal and stopping lasts until 3500 ms. The permission is
  // back from 1000 ms on, but the next check, at 4500 ms, is the first to act on it.
  stopping.forMs = 2500
  void watchAccessibilityPermission()
  trust(false)
  await vi.advanceTimersByTimeAsync(1000)
  trust(true)
  await vi.advanceTimersByTimeAsync(4000)
  expect(happened).toEqual(['update', 'stop', 'stopped', 'update'])
})

it('stops the hook when the application is removed from the list, although macOS goes on calling it trusted', async () => {
  runOn('darwin')
  void watchAccessibilityPermission()
  await vi.advanceTimersByTimeAsync(5000)
  // Five checks without a change must do nothing, and must leave no reference behind in the
  // replaced system calls.
  expect([happened, mac.references.size]).toEqual([[], 0])
  // Only the refused event tap changes; the trust that Electron reports stays as it was.
  mac.isTapRefused = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(happened).toEqual(['update', 'stop', 'stopped'])
  mac.isTapRefused = false
  await vi.advanceTimersByTimeAsync(1000)
  expect(happened).toEqual(['update', 'stop', 'stopped', 'update'])
})
