/*
 * Checks the notification channel from the request to the click, with in-process channels in place
 * of IPC and Electron's Notification replaced by a test class that records what was shown. The
 * main window is a plain object whose `sent` list and mock functions reveal what a click did to
 * it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { Notification } from '../../../testing/electron'
import { runOn } from '../../../testing/platform'
import { ask } from '../../../testing/testChannels'
import type { SystemNotificationRequest } from '../../shared/system'
import { setupNotificationHandlers } from './notificationHandlers'

/**
 * Hoisted because vi.mock factories are moved above the imports and could not use an ordinary
 * constant.
 */
const { window } = vi.hoisted(() => ({
  window: {
    sent: [] as unknown[][],
    isDestroyed: () => false,
    // Reported as minimized, so that bringing the window to the front has to restore it as well as
    // focus it.
    isMinimized: () => true,
    isVisible: () => true,
    restore: vi.fn(),
    show: vi.fn(),
    focus: vi.fn(),
  },
}))
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
vi.mock('../windowManager', () => ({ getMainWindow: () => window }))

beforeEach(() => {
  runOn('darwin')
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
  setupNotificationHandlers()
})

it('truncates the title, and brings the main window to the front on a click', () => {
  // The title has 302 characters. Trimming removes the two blanks first, and the cut then leaves
  // 240 letters.
  expect(ask('system-notification:show', { id: 'app-update', title: ` ${'x'.repeat(300)} ` })).toEqual({ shown: true })
  expect(Notification.shown[0]?.options).toMatchObject({ title: 'x'.repeat(240), body: '', silent: false })
  Notification.shown[0]?.emit('click')
  expect([window.restore, window.focus].map((call) => call.mock.calls.length)).toEqual([1, 1])
  expect(window.sent).toEqual([['system-notification-click', { id: 'app-update' }]])
})

// The first two rows run with notifications supported, so only the payload can be the reason. The
// third has a valid payload, or the support check would not be reached.
it.each([
  ['invalid-payload', { id: 'a', title: '  ' }, true],
  ['invalid-payload', { id: 5, title: 'Title' }, true],
  ['unsupported', { id: 'a', title: 'Title' }, false],
])('returns %s', (reason, request, isSupported) => {
  Notification.isSupported.mockReturnValue(isSupported)
  expect(ask('system-notification:show', request as SystemNotificationRequest)).toEqual({ shown: false, reason })
  expect(Notification.shown).toEqual([])
})
