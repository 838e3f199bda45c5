import { EventEmitter } from 'node:events'
import type { BrowserWindowConstructorOptions, Display } from 'electron'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import type { Rectangle, Size } from '../../shared/screen'

class FakeWindow extends EventEmitter {
  bounds: Rectangle
  isNativelyVisible = false
  ignoresMouse = false
  received: unknown[][] = []
  webContents = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    setWindowOpenHandler: () => {},
    send: (...message: unknown[]) => this.received.push(message),
  })

  constructor(readonly options: BrowserWindowConstructorOptions & Size) {
    super()
    const { width, height } = options
    this.bounds = { x: 0, y: 0, width, height }
  }

  loadURL = async () => {}
  setAlwaysOnTop = () => {}
  moveTop = () => {}
  isDestroyed = () => false
  isVisible = () => this.isNativelyVisible
  getBounds = () => this.bounds
  setBounds = (bounds: Rectangle) => Object.assign(this, { bounds })
  setIgnoreMouseEvents = (ignoresMouse: boolean) => Object.assign(this, { ignoresMouse })
  showInactive = () => Object.assign(this, { isNativelyVisible: true })
  hide = () => Object.assign(this, { isNativelyVisible: false })
}

let workArea: Rectangle
let ask: typeof import('./askWindowHandler')
let window: FakeWindow

beforeEach(async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'log').mockReturnValue()
  workArea = { x: 0, y: 0, width: 1920, height: 1040 }
  const display = () => ({ workArea }) as Display
  vi.resetModules()
  vi.doMock('electron', async () => ({
    ...(await import('../../../testing/electron')),
    BrowserWindow: FakeWindow,
    screen: { getCursorScreenPoint: () => ({}), getDisplayNearestPoint: display, getDisplayMatching: display },
  }))
  ask = await import('./askWindowHandler')
  window = ask.ensureAskWindow() as unknown as FakeWindow
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function show(height = 300) {
  ask.showAskWindow()
  ask.markAskWindowRendered(height)
}

function drag(...step: Parameters<typeof ask.resizeAskWindow>) {
  ask.beginAskWindowResize()
  ask.resizeAskWindow(...step)
  ask.endAskWindowResize()
}

it('appears at the top right once its page has painted, and stays where the user moves it', () => {
  ask.markAskWindowRendered(200)
  ask.showAskWindow()
  expect(window.isNativelyVisible).toBe(false)
  ask.markAskWindowRendered(300)
  expect(window).toMatchObject({ isNativelyVisible: true, bounds: { x: 1484, y: 16, width: 420, height: 300 } })
  window.bounds.x = 50
  show()
  vi.runAllTimers()
  expect(window.bounds.x).toBe(50)
})

it('appears without a paint after 1.5 seconds, unless it was hidden meanwhile', () => {
  ask.showAskWindow()
  ask.hideAskWindow()
  vi.advanceTimersByTime(1500)
  expect(ask.isAskWindowVisible()).toBe(false)
  ask.showAskWindow()
  vi.advanceTimersByTime(1500)
  expect(ask.isAskWindowVisible()).toBe(true)
})

it('holds messages until the page listens, also after a reload', () => {
  const names = () => window.received.splice(0).map(([name]) => name)
  ask.sendToAskWindow('ask:reset')
  ask.sendToAskWindow('ask:show-recents')
  expect(names()).toEqual([])
  ask.markAskWindowReady()
  expect(names()).toEqual(['ask:reset', 'ask:show-recents', 'ask:layout'])
  window.webContents.emit('did-start-loading')
  ask.sendToAskWindow('ask:reset')
  expect(names()).toEqual([])
})

it.each([
  [false, [50, 600, Number.NaN], [120, 560, 120]],
  [true, [0, 42, 200], [32, 42, 120]],
])('limits the reported height (minimised: %s)', (minimized, reported, expected) => {
  ask.setAskWindowMinimized(minimized)
  const heightAfter = (height: number) => {
    ask.setAskWindowHeight(height)
    return window.bounds.height
  }
  expect(reported.map(heightAfter)).toEqual(expected)
})

it.each<[Parameters<typeof drag>, Rectangle]>([
  [['w', -100, 50], { x: 1384, y: 16, width: 520, height: 300 }],
  [['nw', 900, 900], { x: 1584, y: 116, width: 320, height: 200 }],
  [['se', 5000, 5000], { x: 1484, y: 16, width: 1920, height: 1040 }],
  [['e', Number.NaN, 0], { x: 1484, y: 16, width: 420, height: 300 }],
])('is resized by the drag %j', (step, bounds) => {
  show()
  drag(...step)
  expect(window.bounds).toEqual(bounds)
})

it("keeps the user's size through minimising and hiding, as far as the display allows", () => {
  show()
  drag('se', 380, 400)
  ask.setAskWindowHeight(150)
  expect(window.bounds).toMatchObject({ width: 800, height: 700 })
  ask.setAskWindowMinimized(true)
  ask.setAskWindowHeight(42)
  expect(window.bounds).toMatchObject({ width: 800, height: 42 })

  ask.hideAskWindow()
  expect(ask.getAskWindowLayout()).toEqual({ userSized: true, minimized: false })
  workArea = { x: 0, y: 0, width: 1280, height: 600 }
  show()
  expect(window.bounds).toEqual({ x: 464, y: 16, width: 800, height: 568 })
})

it('is a panel on macOS, which floats over full-screen programs and leaves them the active ones', async () => {
  runOn('darwin')
  vi.resetModules()
  const { ensureAskWindow } = await import('./askWindowHandler')
  const { options } = ensureAskWindow() as unknown as FakeWindow
  expect(options.type).toBe('panel')
  expect(options.focusable).not.toBe(false)
})

it('waits off screen on Windows, where it counts as hidden', () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32')
  const parked = { isNativelyVisible: true, ignoresMouse: true, bounds: { x: -9999 } }
  window.webContents.emit('did-finish-load')
  expect([window, ask.isAskWindowVisible()]).toMatchObject([parked, false])
  show()
  expect(window).toMatchObject({ ignoresMouse: false, bounds: { x: 1484 } })
  ask.hideAskWindow()
  expect([window, ask.isAskWindowVisible()]).toMatchObject([parked, false])
})
