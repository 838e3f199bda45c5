/**
 * Opens the prompt menu and its submenu, closes both when they lose the focus, and notifies their pages and the
 * button's.
 */
import { type BrowserWindow, type Display, screen } from 'electron'
import type { WindowMessages } from '../../shared/channels'
import type { PromptSubmenuKind, PromptSubmenuRequest, PromptSubmenuState } from '../../shared/promptWindows'
import type { Point, Rectangle } from '../../shared/screen'
import { wait } from '../../utils/wait'
import { sendToWindow } from '../messaging/windowMessages'
import { whenPageLoaded } from '../utils/windows'
import { getMicrophoneWindow } from './microphoneWindowHandler'
import { ensurePromptDropdownWindow, getPromptDropdownWindow } from './promptDropdownWindowHandler'
import { ensurePromptSubmenuWindow, getPromptSubmenuWindow } from './promptSubmenuWindowHandler'
import {
  moveParkedWindow,
  parkPromptWindow,
  revealPromptWindow,
  takeOnScaleOf,
  waitsOffScreen,
} from './promptWindowParking'
import { placeBesideRow, placeOnScreen, submenuSize } from './promptWindowPlacement'

/** Gives the page time to paint its new state before the window becomes visible. */
const REVEAL_DELAY_MS = 32
/** Enough time for the focus to move from one prompt window to the other. */
const BLUR_CHECK_MS = 110
/** The system needs a moment to return the focus to the previous program. */
const FOCUS_RETURN_MS = 100

interface PromptWindow {
  current: () => BrowserWindow | undefined
  isOpen: boolean
  /** A token for the opening in progress. A close or a newer opening replaces it, which cancels that opening. */
  opening?: object
}

const menu: PromptWindow = { current: getPromptDropdownWindow, isOpen: false }
const submenu: PromptWindow = { current: getPromptSubmenuWindow, isOpen: false }

let submenuKind: PromptSubmenuKind | null = null
/** Opened from the floating button and not from the menu, which then stays closed afterwards. */
let isSubmenuAlone = false

export const getPromptSubmenuState = (): PromptSubmenuState => ({ kind: submenuKind, visible: submenuKind !== null })

export async function showPromptDropdown(place: Rectangle): Promise<void> {
  const window = ensurePromptDropdownWindow()
  closeSubmenu()
  await open(menu, window, place, () => {
    tellMenuPosition(window, place)
    tell(submenu, 'prompt-submenu-state', getPromptSubmenuState())
    tell(menu, 'prompt-dropdown-visibility', true)
  })
}

export async function showPromptSubmenu(request: PromptSubmenuRequest): Promise<void> {
  const { kind, standalone } = request
  const window = ensurePromptSubmenuWindow()
  submenuKind = kind
  isSubmenuAlone = standalone === true || !menu.isOpen
  const place = submenuPlace(request)
  if (!place) return
  await open(submenu, window, place, () => tell(submenu, 'prompt-submenu-state', { kind, visible: true }))
  if (submenu.isOpen) window.moveTop()
}

export function hidePromptSubmenu(focusDropdown: boolean): void {
  const returnsToMenu = focusDropdown && !isSubmenuAlone && menu.isOpen
  closeSubmenu()
  tell(submenu, 'prompt-submenu-state', getPromptSubmenuState())
  const window = menu.current()
  if (returnsToMenu && window) {
    revealPromptWindow(window)
    clearTimeout(blurCheck)
  }
}

export function hidePromptWindows(): void {
  clearTimeout(blurCheck)
  closeSubmenu()
  tell(submenu, 'prompt-submenu-state', getPromptSubmenuState())
  close(menu)
  tell(menu, 'prompt-dropdown-visibility', false)
}

/** An open menu has the focus, and would receive the keys meant for the user's program. */
export async function returnFocusFromPromptWindows(): Promise<void> {
  if (![menu, submenu].some(({ isOpen, opening }) => isOpen || opening)) return
  hidePromptWindows()
  await wait(FOCUS_RETURN_MS)
}

/** Shows or hides the menu at its current position. */
export function setPromptDropdownVisibility(isVisible: boolean): void {
  if (isVisible) {
    const window = ensurePromptDropdownWindow()
    watchFocus(window)
    menu.opening = undefined
    menu.isOpen = true
    revealPromptWindow(window)
  } else {
    close(menu)
  }
  tell(menu, 'prompt-dropdown-visibility', isVisible)
}

/** Ignored while the menu is closed, because moving a parked window would bring it into view. */
export function placePromptDropdown(place: Partial<Rectangle>): BrowserWindow | undefined {
  const window = menu.isOpen ? menu.current() : undefined
  window?.setBounds({ ...window.getBounds(), ...place })
  return window
}

export function movePromptDropdown(place: Point): void {
  const window = placePromptDropdown(place)
  if (window) tellMenuPosition(window, place)
}

let parkedBeside: number | undefined

/** Closed windows follow the floating button to another display, so that they already have its scale when they open. */
export function reparkIdlePromptWindowsNear(display: Display): void {
  if (!waitsOffScreen() || display.id === parkedBeside) return
  parkedBeside = display.id
  for (const { current, isOpen, opening } of [menu, submenu]) {
    const window = current()
    if (window && !isOpen && !opening) moveParkedWindow(window, display)
  }
}

async function open(prompt: PromptWindow, window: BrowserWindow, target: Rectangle, announce: () => void) {
  const opening = {}
  prompt.opening = opening
  const isCancelled = () => prompt.opening !== opening || window.isDestroyed()
  watchFocus(window)

  await takeOnScaleOf(target, window)
  if (isCancelled()) return
  window.setBounds(target)
  await new Promise<void>((resolve) => whenPageLoaded(window.webContents, resolve))
  if (isCancelled()) return
  announce()
  await wait(REVEAL_DELAY_MS)
  if (isCancelled()) return

  prompt.opening = undefined
  prompt.isOpen = true
  revealPromptWindow(window, target)
}

function close(prompt: PromptWindow): void {
  const window = prompt.current()
  const isInView = prompt.isOpen || prompt.opening || (!waitsOffScreen() && window?.isVisible())
  prompt.isOpen = false
  prompt.opening = undefined
  if (window && isInView) parkPromptWindow(window)
}

function closeSubmenu(): void {
  submenuKind = null
  isSubmenuAlone = false
  close(submenu)
}

function tellMenuPosition(window: BrowserWindow, { x, y }: Point): void {
  const { bounds: displayBounds } = screen.getDisplayMatching(window.getBounds())
  sendToWindow(window, 'prompt-dropdown-position', { x, y, displayBounds })
}

function submenuPlace({ kind, anchorRect, position }: PromptSubmenuRequest): Rectangle | undefined {
  const size = submenuSize(kind)
  const menuBounds = menu.current()?.getBounds()
  if (anchorRect && menuBounds) {
    const { workArea } = screen.getDisplayMatching(menuBounds)
    const besideRow = placeBesideRow(anchorRect, menuBounds, size.height, workArea)
    return { ...placeOnScreen(besideRow, size, workArea), ...size }
  }
  if (!position || !Number.isFinite(position.x) || !Number.isFinite(position.y)) return undefined
  const { workArea } = screen.getDisplayNearestPoint({ x: Math.round(position.x), y: Math.round(position.y) })
  return { ...placeOnScreen(position, size, workArea), ...size }
}

/** Sends to the window's own page and to the floating button's. */
function tell<Name extends 'prompt-submenu-state' | 'prompt-dropdown-visibility'>(
  { current }: PromptWindow,
  name: Name,
  ...args: WindowMessages[Name]
): void {
  for (const window of [current(), getMicrophoneWindow()]) sendToWindow(window, name, ...args)
}

const watched = new WeakSet<BrowserWindow>()
let blurCheck: NodeJS.Timeout | undefined

function watchFocus(window: BrowserWindow): void {
  if (watched.has(window)) return
  watched.add(window)
  window.on('blur', scheduleBlurCheck)
  window.on('focus', () => clearTimeout(blurCheck))
}

function scheduleBlurCheck(): void {
  clearTimeout(blurCheck)
  blurCheck = setTimeout(() => {
    if (menu.opening || submenu.opening) scheduleBlurCheck()
    else if (!menu.current()?.isFocused() && !submenu.current()?.isFocused()) hidePromptWindows()
  }, BLUR_CHECK_MS)
}
