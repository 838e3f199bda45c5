/*
 * Tests the opening, closing and moving of the prompt windows with fake windows, two fake displays
 * side by side and a fake clock. The fakes write page messages and focus calls to one shared list,
 * so a test can check their order across windows. Before a test opens anything, start must run: it
 * sets the platform, creates the windows and imports a fresh controller that receives them through
 * mocks. Most cases run for both macOS and Windows, because closed windows are hidden on one and
 * parked off screen on the other.
 */
import { EventEmitter } from 'node:events'
import type { Display } from 'electron'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { screen } from '../../../testing/electron'
import type { Rectangle } from '../../shared/screen'

const display = (id: number, x: number, scaleFactor: number) => {
  const bounds = { x, y: 0, width: 1920, height: 1080 }
  return { id, scaleFactor, bounds, workArea: { ...bounds, height: 1040 } } as Display
}
const left = display(1, 0, 1)
/**
 * The scale differs from that of the left display, so a window that crosses over has to adopt a
 * new one on Windows.
 */
const right = display(2, 1920, 2)
/**
 * Only x decides, with the border at 1920. Places left of both displays therefore count as the
 * left one.
 */
const displayAt = ({ x }: { x: number }) => (x < 1920 ? left : right)

/** Every window event in order, such as `menu reveal` or `menu sees prompt-dropdown-visibility true`. */
let happened: string[]

class FakeWindow extends EventEmitter {
  bounds: Rectangle = { x: -9999, y: -9999, width: 336, height: 202 }
  isShown = false
  hasFocus = false
  webContents = Object.assign(new EventEmitter(), {
    loading: false,
    isDestroyed: () => false,
    isCrashed: () => false,
    // Read at every call, so that a test can switch loading on and off while an opening is in
    // progress.
    isLoading: () => this.webContents.loading,
    send: (name: string, value: unknown) => happened.push(`${this.name} hears ${name} ${JSON.stringify(value)}`),
  })

  constructor(private readonly name: string) {
    super()
  }

  isDestroyed = () => false
  isVisible = () => this.isShown
  isFocused = () => this.hasFocus
  getBounds = () => ({ ...this.bounds })
  setBounds = (bounds: Rectangle) => {
    this.bounds = bounds
  }
  setIgnoreMouseEvents = () => {}
  moveTop = () => {}
  showInactive = () => {
    this.isShown = true
  }
  /**
   * A hidden window loses the focus, so hiding emits blur too, and the controller's blur check has
   * to cope with that.
   */
  hide = () => {
    this.isShown = false
    this.leave()
  }
  /**
   * The other windows emit blur before this one emits focus. The controller depends on that order:
   * the blur starts its check and the focus then cancels it.
   */
  focus = () => {
    happened.push(`${this.name} opens`)
    for (const other of [menu, submenu, microphone]) if (other !== this) other.leave()
    this.hasFocus = true
    this.emit('focus')
  }
  leave = () => {
    if (!this.hasFocus) return
    this.hasFocus = false
    this.emit('blur')
  }
}

let menu: FakeWindow
let submenu: FakeWindow
let microphone: FakeWindow
let prompts: typeof import('./promptWindowController')

async function start(platform: NodeJS.Platform) {
  vi.spyOn(process, 'platform', 'get').mockReturnValue(platform)
  // The controller keeps its state in module variables, such as which window is open. Without the
  // reset, the import below would return the module with the state of the previous test.
  vi.resetModules()
  happened = []
  menu = new FakeWindow('menu')
  submenu = new FakeWindow('submenu')
  microphone = new FakeWindow('button')
  Object.assign(microphone.bounds, { x: 100, y: 900 })
  // On Windows the prompt windows are already shown while they wait off screen, so the fakes start
  // that way.
  if (platform === 'win32') for (const window of [menu, submenu]) window.isShown = true
  vi.doMock('./microphoneWindowHandler', () => ({ getMicrophoneWindow: () => microphone }))
  vi.doMock('./promptDropdownWindowHandler', () => ({
    getPromptDropdownWindow: () => menu,
    ensurePromptDropdownWindow: () => menu,
  }))
  vi.doMock('./promptSubmenuWindowHandler', () => ({
    getPromptSubmenuWindow: () => submenu,
    ensurePromptSubmenuWindow: () => submenu,
  }))
  prompts = await import('./promptWindowController')
}

const PLACE = { x: 100, y: 600, width: 336, height: 202 }
const ROW = { kind: 'languages', anchorRect: { top: 40, bottom: 76, right: 328 } } as const
/**
 * Being shown is not enough, because parked windows on Windows are shown too. The x must also lie
 * within the two displays, from 0 to 3839.
 */
const isInView = (window: FakeWindow) => window.isShown && window.bounds.x >= 0 && window.bounds.x < 3840
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/**
 * The promise is not awaited, because it settles only once the fake clock moves. 200 ms cover the
 * longest opening: 120 for a change of scale and 32 for painting.
 */
async function openMenu(place = PLACE) {
  void prompts.showPromptDropdown(place)
  await pass(200)
}
async function openSubmenu() {
  void prompts.showPromptSubmenu(ROW)
  await pass(200)
}

beforeEach(() => {
  vi.useFakeTimers()
  screen.getAllDisplays.mockReturnValue([left, right])
  screen.getDisplayMatching.mockImplementation(displayAt)
  screen.getDisplayNearestPoint.mockImplementation(displayAt)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe.each(['darwin', 'win32'] as const)('on %s', (platform) => {
  beforeEach(() => start(platform))

  it('notifies the pages before the menu becomes visible', async () => {
    await openMenu()
    expect(happened).toEqual([
      `menu hears prompt-dropdown-position ${JSON.stringify({ x: 100, y: 600, displayBounds: left.bounds })}`,
      'submenu hears prompt-submenu-state {"kind":null,"visible":false}',
      'button hears prompt-submenu-state {"kind":null,"visible":false}',
      'menu hears prompt-dropdown-visibility true',
      'button hears prompt-dropdown-visibility true',
      'menu opens',
    ])
    expect(menu.bounds).toEqual(PLACE)
    expect(isInView(menu)).toBe(true)
  })

  it.each([
    ['while its page is drawn', 20],
    ['while its page loads', 0],
  ])('a close %s cancels the opening', async (_case, ms) => {
    // Zero stands for the loading case, in which the opening waits for the page. The other case
    // stops after 20 ms, inside the 32 ms given to painting.
    menu.webContents.loading = ms === 0
    void prompts.showPromptDropdown(PLACE)
    await pass(ms)
    prompts.hidePromptWindows()
    menu.webContents.loading = false
    // The load finishes only after the close. The opening may resume, but it finds its token
    // replaced and must stop.
    menu.webContents.emit('did-stop-loading')
    await pass(1000)
    expect(happened).not.toContain('menu opens')
    expect(isInView(menu)).toBe(false)
  })

  it('keeps both windows open while the focus moves between them, and closes both when it leaves', async () => {
    await openMenu()
    await openSubmenu()
    // The submenu starts 6 pixels right of the menu, whose right edge is at 100 + 336 = 436. Its
    // bottom, 428 + 248 = 676, is level with that of the row, 600 + 76.
    expect(submenu.bounds).toEqual({ x: 442, y: 428, width: 252, height: 248 })
    menu.focus()
    await pass(1000)
    expect([menu, submenu].map(isInView)).toEqual([true, true])
    menu.leave()
    // Stops one millisecond before the 110 ms of the blur check, and the next step completes them.
    await pass(109)
    expect([menu, submenu].map(isInView)).toEqual([true, true])
    await pass(1)
    expect([menu, submenu].map(isInView)).toEqual([false, false])
    expect(happened.at(-1)).toBe('button hears prompt-dropdown-visibility false')
    expect(prompts.getPromptSubmenuState()).toEqual({ kind: null, visible: false })
  })

  it('returns the focus to the menu after a choice, unless the menu is closed', async () => {
    await openMenu()
    await openSubmenu()
    prompts.hidePromptSubmenu(true)
    expect(happened.at(-1)).toBe('menu opens')
    await pass(1000)
    expect([menu, submenu].map(isInView)).toEqual([true, false])

    prompts.hidePromptWindows()
    // The menu is closed and the request has neither a row nor a position, so no place can be
    // worked out and nothing opens. No timer is involved, which is why this call can be awaited
    // directly.
    await prompts.showPromptSubmenu({ kind: 'languages' })
    expect(isInView(submenu)).toBe(false)
    void prompts.showPromptSubmenu({ kind: 'languages', standalone: true, position: { x: 5000, y: 10 } })
    await pass(200)
    // The requested x of 5000 lies beyond both displays. The submenu ends up 8 pixels from the
    // right edge: 3840 - 252 - 8 = 3580.
    expect(submenu.bounds).toEqual({ x: 3580, y: 10, width: 252, height: 248 })
    // Asking for the focus to return has no effect here, because this submenu was opened without
    // the menu.
    prompts.hidePromptSubmenu(true)
    expect([menu, submenu].map(isInView)).toEqual([false, false])
  })

  it('moves a menu only while it is open', async () => {
    prompts.movePromptDropdown({ x: 5, y: 5 })
    expect(isInView(menu)).toBe(false)
    await openMenu()
    prompts.movePromptDropdown({ x: 5, y: 5 })
    expect(menu.bounds).toEqual({ ...PLACE, x: 5, y: 5 })
  })
})

it('on Windows, lets the menu adopt another display’s scale off screen', async () => {
  await start('win32')
  // Parked left of the left display, the menu has scale 1, while its target at x 2000 has scale 2.
  menu.bounds.x = -436
  void prompts.showPromptDropdown({ ...PLACE, x: 2000 })
  // One millisecond before the 120 ms for the change of scale are over, the menu still waits at
  // 3940, which is 100 pixels beyond the right display. Closing it now must cancel the rest of the
  // opening.
  await pass(119)
  expect(menu.bounds.x).toBe(3940)
  prompts.hidePromptWindows()
  await pass(1000)
  expect(isInView(menu)).toBe(false)
  await openMenu({ ...PLACE, x: 2000 })
  expect(isInView(menu)).toBe(true)
})

it('on Windows, moves parked windows once when the button changes display', async () => {
  await start('win32')
  await openMenu()
  prompts.reparkIdlePromptWindowsNear(right)
  // The open menu stays where the user sees it; only the closed submenu moves.
  expect(menu.bounds).toEqual(PLACE)
  expect(submenu.bounds.x).toBe(3940)
  // Displaced by hand to show that a second call for the same display does nothing.
  submenu.bounds.x = 0
  prompts.reparkIdlePromptWindowsNear(right)
  expect(submenu.bounds.x).toBe(0)
})
