import { EventEmitter } from 'node:events'
import { pathToFileURL } from 'node:url'
import type { BrowserWindow, Session, WebContents } from 'electron'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { app, shell } from '../../../testing/electron'
import { addRequestFilter } from '../security/requestFilters'
import { assertTrustedSender, blockForeignFiles, isAllowedUrl, setupPageSecurity } from './security'

const APP = pathToFileURL(app.getAppPath()).href
const PAGE = `${APP}/build/pages/index.html`
const FOREIGN_PAGE = new URL('/downloads/page.html', APP).href

beforeEach(() => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {})
})
afterEach(() => {
  vi.unstubAllEnvs()
})

describe('page addresses', () => {
  const DEVELOPMENT_SERVER = 'http://localhost:3000/settings?tab=1'

  it.each([
    ['development', false, PAGE, true],
    ['development', false, DEVELOPMENT_SERVER, true],
    ['development', false, 'http://localhost:3001/', false],
    ['development', false, 'https://localhost:3000/', false],
    ['development', false, 'http://127.0.0.1:3000/', false],
    ['development', false, 'http://localhost:3000@example.com/', false],
    ['development', true, DEVELOPMENT_SERVER, false],
    ['production', false, DEVELOPMENT_SERVER, false],
    ['production', true, PAGE, true],
    ['production', true, `${PAGE}?view=submenu#/settings`, true],
    ['production', true, FOREIGN_PAGE, false],
    ['development', false, FOREIGN_PAGE, false],
    ['production', true, `${APP}/build-old/index.html`, false],
    ['production', true, `${APP}/build/%2e%2e/page.html`, false],
    ['production', true, `${APP}/build/..%2fpage.html`, false],
    ['production', true, PAGE.replace('file://', 'file://other-computer'), false],
    ['production', true, 'settings', false],
  ])('in a %s run (packaged: %s) %s is allowed: %s', (mode, isPackaged, address, isAllowed) => {
    vi.stubEnv('NODE_ENV', mode)
    app.isPackaged = isPackaged
    expect(isAllowedUrl(address)).toBe(isAllowed)
  })
})

describe('the requests of a session', () => {
  function guardedSession() {
    const onBeforeRequest = vi.fn()
    const session = { webRequest: { onBeforeRequest } } as unknown as Session
    blockForeignFiles(session)
    const passes = (url: string) => {
      const respond = vi.fn()
      // Electron keeps only the last listener.
      onBeforeRequest.mock.lastCall?.[0]({ url }, respond)
      return !respond.mock.lastCall?.[0].cancel
    }
    return { session, passes }
  }

  it('cannot reach files outside the application, even after another filter is added', () => {
    const { session, passes } = guardedSession()
    const addresses = [PAGE, FOREIGN_PAGE, 'https://example.com/', 'wss://example.com/']
    expect(addresses.map(passes)).toEqual([true, false, true, true])
    addRequestFilter(session, ({ url }) => !url.startsWith('wss:'))
    expect(addresses.map(passes)).toEqual([true, false, true, false])
  })
})

describe('a guarded page', () => {
  function guardedPage() {
    let openWindow = (_details: { url: string }): { action: string } => ({ action: 'allow' })
    const page = Object.assign(new EventEmitter(), {
      setWindowOpenHandler: (handler: typeof openWindow) => {
        openWindow = handler
      },
    })
    setupPageSecurity(page as unknown as WebContents)
    const navigate = (url: string) => {
      const event = { url, preventDefault: vi.fn() }
      page.emit('will-navigate', event)
      return event.preventDefault.mock.calls.length === 0
    }
    return { navigate, open: (url: string) => openWindow({ url }).action }
  }

  it.each([
    [PAGE, true, 0],
    [FOREIGN_PAGE, false, 0],
    ['https://github.com/', false, 1],
    ['https://example.com/', false, 0],
    ['mailto:a@example.com', false, 0],
  ])('navigating to %s: allowed: %s, opened in the browser: %s times', (url, goes, opened) => {
    expect(guardedPage().navigate(url)).toBe(goes)
    expect(shell.openExternal).toHaveBeenCalledTimes(opened)
  })

  it.each([
    ['https://github.com/', 1],
    ['https://example.com/', 0],
    ['mailto:a@example.com', 0],
    [PAGE, 0],
  ])('opens no window for %s; opened in the browser: %s times', (url, opened) => {
    expect(guardedPage().open(url)).toBe('deny')
    expect(shell.openExternal).toHaveBeenCalledTimes(opened)
  })
})

describe('the sender of a request', () => {
  const windowOf = (isDestroyed = false) =>
    ({ isDestroyed: () => isDestroyed, webContents: {} }) as unknown as BrowserWindow
  const requestFrom = (window: BrowserWindow, url = PAGE) =>
    ({ sender: window.webContents, senderFrame: { url } }) as Parameters<typeof assertTrustedSender>[0]

  it('must be a page of the application, even in a trusted window', () => {
    const window = windowOf()
    expect(() => assertTrustedSender(requestFrom(window))).not.toThrow()
    for (const address of ['https://example.com/', FOREIGN_PAGE]) {
      expect(() => assertTrustedSender(requestFrom(window, address), [window])).toThrow('Unauthorized IPC sender')
    }
  })

  it('must be one of the existing trusted windows', () => {
    const [main, other, gone] = [windowOf(), windowOf(), windowOf(true)]
    expect(() => assertTrustedSender(requestFrom(main), [undefined, main])).not.toThrow()
    const refused = 'Unauthorized IPC sender window'
    expect(() => assertTrustedSender(requestFrom(other), [undefined, main])).toThrow(refused)
    expect(() => assertTrustedSender(requestFrom(gone), [gone])).toThrow(refused)
    expect(() => assertTrustedSender(requestFrom(main), [])).toThrow(refused)
  })
})
