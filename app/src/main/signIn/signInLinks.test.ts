import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { beforeEach, expect, it, vi } from 'vitest'
import { getWindow } from '../windowManager'
import { dispatchWaitingAuthPayloads, inspectCommandLineForAuthUrl } from './signInLinks'

vi.mock('../windowManager', () => ({ getWindow: vi.fn(), getWindows: () => [] }))

const link = (token: string) => `vudedir://auth#access_token=${token}&refresh_token=r`

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
})

it('reaches the main page in order of arrival, once that page has loaded', () => {
  const state = { isLoading: true, hasCrashed: false }
  const page = Object.assign(new EventEmitter(), {
    send: vi.fn(),
    isDestroyed: () => false,
    isCrashed: () => state.hasCrashed,
    isLoading: () => state.isLoading,
  })
  const window = {
    webContents: page,
    isDestroyed: () => false,
    isMinimized: () => false,
    isVisible: () => true,
    focus() {},
  }
  const received = () => page.send.mock.calls.map(([channel, payload]) => `${channel} ${payload.accessToken}`)

  inspectCommandLineForAuthUrl(['vudedir', link('before-the-window')])
  vi.mocked(getWindow).mockReturnValue(window as unknown as BrowserWindow)
  dispatchWaitingAuthPayloads()
  inspectCommandLineForAuthUrl(['vudedir', '--switch', link('while-loading'), link('ignored')])
  expect(received()).toEqual([])

  Object.assign(state, { isLoading: false, hasCrashed: true })
  page.emit('did-stop-loading')
  expect(received()).toEqual([])

  state.hasCrashed = false
  page.emit('did-stop-loading')
  inspectCommandLineForAuthUrl([link('loaded')])
  page.emit('did-stop-loading')
  expect(received()).toEqual([
    'deep-link-auth before-the-window',
    'deep-link-auth while-loading',
    'deep-link-auth loaded',
  ])
})
