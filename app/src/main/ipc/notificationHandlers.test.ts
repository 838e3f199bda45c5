import type { EventEmitter } from 'node:events'
import { beforeEach, expect, it, vi } from 'vitest'
import { ask } from '../../../testing/testChannels'
import type { SystemNotificationRequest } from '../../shared/system'
import { setupNotificationHandlers } from './notificationHandlers'

const { state, window } = vi.hoisted(() => ({
  state: { isSupported: true, shown: [] as (EventEmitter & { options: object })[] },
  window: {
    sent: [] as unknown[][],
    isDestroyed: () => false,
    isMinimized: () => true,
    isVisible: () => true,
    restore: vi.fn(),
    focus: vi.fn(),
  },
}))
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
vi.mock('../windowManager', () => ({ getMainWindow: () => window }))
vi.mock('electron', async () => {
  const { EventEmitter } = await import('node:events')
  class Notification extends EventEmitter {
    static isSupported = () => state.isSupported
    constructor(readonly options: object) {
      super()
    }
    show() {
      state.shown.push(this)
    }
  }
  return { Notification }
})

beforeEach(() => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
  Object.assign(state, { isSupported: true, shown: [] })
  setupNotificationHandlers()
})

it('shows a cut title, and brings the main window to the front when the user clicks', () => {
  expect(ask('system-notification:show', { id: 'app-update', title: ` ${'x'.repeat(300)} ` })).toEqual({ shown: true })
  expect(state.shown[0]?.options).toMatchObject({ title: 'x'.repeat(240), body: '', silent: false })
  state.shown[0]?.emit('click')
  expect([window.restore, window.focus].map((call) => call.mock.calls.length)).toEqual([1, 1])
  expect(window.sent).toEqual([['system-notification-click', { id: 'app-update' }]])
})

it.each([
  ['invalid-payload', { id: 'a', title: '  ' }, true],
  ['invalid-payload', { id: 5, title: 'Title' }, true],
  ['unsupported', { id: 'a', title: 'Title' }, false],
])('answers %s', (reason, request, isSupported) => {
  state.isSupported = isSupported
  expect(ask('system-notification:show', request as SystemNotificationRequest)).toEqual({ shown: false, reason })
  expect(state.shown).toEqual([])
})
