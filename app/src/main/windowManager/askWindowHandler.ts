/** The popup that shows Ask's answers without taking the keyboard. It is created on first use and afterwards only hidden. */
import { BrowserWindow, screen } from 'electron'
import { type AskWindowLayout, RESIZE_EDGES, type ResizeEdge } from '../../shared/ask'
import type { WindowMessages } from '../../shared/channels'
import type { Rectangle, Size } from '../../shared/screen'
import { sendToWindow } from '../messaging/windowMessages'
import { setupPageSecurity } from '../utils/security'
import { pageAddress, pagePreferences } from './appPage'
import { ASK_WINDOW_MIN_HEIGHT, ASK_WINDOW_WIDTH, clampHeight, resizedBounds, topRightBounds } from './askWindowBounds'
import { parkAskWindow, usesOffscreenParking } from './askWindowParking'
import { setupAskContextMenu } from './contextMenus'
import { overlayWindow } from './overlayWindow'
import { reloadPageAfterCrash } from './reloadPageAfterCrash'
import { windowOnDemand } from './windowOnDemand'

/** The longest wait for the page to paint before the window appears anyway. */
const SHOW_FALLBACK_MS = 1500

/** The page has subscribed to its messages since it last began to load. */
let isReady = false
let pendingMessages: (() => void)[] = []
let pendingShowTimer: NodeJS.Timeout | undefined
/** A parked window is natively visible, so `isVisible` cannot answer this. */
let isShown = false
let minimized = false
let userSize: Size | undefined
let resizeStartBounds: Rectangle | undefined

export const { get: getAskWindow, ensure: ensureAskWindow } = windowOnDemand(createAskWindow)

export const isAskWindowVisible = (): boolean => getAskWindow() !== undefined && isShown

export const getAskWindowLayout = (): AskWindowLayout => ({ userSized: userSize !== undefined, minimized })

const sendLayout = () => sendToAskWindow('ask:layout', getAskWindowLayout())

function createAskWindow(): BrowserWindow {
  isReady = false
  const window = new BrowserWindow({
    ...overlayWindow,
    width: ASK_WINDOW_WIDTH,
    height: ASK_WINDOW_MIN_HEIGHT,
    // It appears without the focus, and on macOS the first click would only activate it.
    acceptFirstMouse: true,
    minimizable: false,
    maximizable: false,
    webPreferences: { ...pagePreferences(), backgroundThrottling: false },
  })
  try {
    window.setAlwaysOnTop(true, 'floating', process.platform === 'win32' ? 1 : 0)
  } catch (error) {
    console.warn('askWindowHandler: failed to configure always-on-top', error)
  }
  setupPageSecurity(window.webContents)
  setupAskContextMenu(window)
  reloadPageAfterCrash(window, 'Ask window')
  window.webContents.on('did-start-loading', () => {
    isReady = false
  })
  window.webContents.once('did-finish-load', () => {
    if (usesOffscreenParking() && !window.isDestroyed() && !isShown) parkAskWindow(window)
  })
  window.on('closed', forgetWindowState)

  const address = pageAddress('ask.html')
  console.log('askWindowHandler: Loading ask window from:', address)
  window.loadURL(address).catch(({ code, message }) => {
    console.error('askWindowHandler: Ask window failed to load:', code, message)
  })
  return window
}

function forgetWindowState(): void {
  cancelPendingShow()
  isReady = false
  isShown = false
  minimized = false
  resizeStartBounds = undefined
  pendingMessages = []
}

/** Dropped while there is no window, and held in order until its page listens. */
export function sendToAskWindow<Name extends keyof WindowMessages>(name: Name, ...args: WindowMessages[Name]): void {
  const window = getAskWindow()
  if (!window) return
  const send = () => sendToWindow(window, name, ...args)
  if (isReady) send()
  else pendingMessages.push(send)
}

export function markAskWindowReady(): void {
  isReady = true
  for (const send of pendingMessages.splice(0)) send()
  sendLayout()
}

/** The window appears once its page has painted the new content, so that it is never seen empty or stale. */
export function showAskWindow(): void {
  const window = ensureAskWindow()
  if (isShown) window.moveTop()
  else pendingShowTimer ??= setTimeout(revealAskWindow, SHOW_FALLBACK_MS)
}

export function markAskWindowRendered(height?: number): void {
  if (height !== undefined && Number.isFinite(height)) setAskWindowHeight(height)
  if (pendingShowTimer) revealAskWindow()
}

function revealAskWindow(): void {
  cancelPendingShow()
  const window = getAskWindow()
  if (!window) return
  const { workArea } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint())
  window.setBounds(topRightBounds(workArea, window.getBounds().height, userSize))
  window.setIgnoreMouseEvents(false)
  if (!window.isVisible()) window.showInactive()
  isShown = true
  window.moveTop()
}

function cancelPendingShow(): void {
  clearTimeout(pendingShowTimer)
  pendingShowTimer = undefined
}

/** It always comes back expanded. */
export function hideAskWindow(): void {
  cancelPendingShow()
  endAskWindowResize()
  const window = getAskWindow()
  if (window && isShown) parkAskWindow(window)
  isShown = false
  setAskWindowMinimized(false)
}

/** Follows the page's content, unless the page fills a window that the user has sized. */
export function setAskWindowHeight(contentHeight: number): void {
  if (userSize && !minimized) return
  setSize({ width: userSize?.width ?? ASK_WINDOW_WIDTH, height: clampHeight(contentHeight, minimized) })
}

/** The page then reports the height of its header bar. */
export function setAskWindowMinimized(value: boolean): void {
  if (value === minimized) return
  endAskWindowResize()
  minimized = value
  if (userSize && !minimized) setSize(userSize)
  sendLayout()
}

function setSize(size: Size): void {
  const window = getAskWindow()
  if (!window) return
  const bounds = window.getBounds()
  if (bounds.width !== size.width || bounds.height !== size.height) window.setBounds({ ...bounds, ...size })
}

/** The page draws its own handles, because Windows cannot resize a transparent window. */
export function beginAskWindowResize(): void {
  if (!minimized) resizeStartBounds = getAskWindow()?.getBounds()
}

export function resizeAskWindow(edge: ResizeEdge, dx: number, dy: number): void {
  if (!resizeStartBounds || !RESIZE_EDGES.includes(edge) || !Number.isFinite(dx) || !Number.isFinite(dy)) return
  const bounds = resizedBounds(resizeStartBounds, edge, dx, dy, screen.getDisplayMatching(resizeStartBounds).workArea)
  const isFirstResize = !userSize
  userSize = { width: bounds.width, height: bounds.height }
  getAskWindow()?.setBounds(bounds)
  if (isFirstResize) sendLayout()
}

export function endAskWindowResize(): void {
  resizeStartBounds = undefined
}
