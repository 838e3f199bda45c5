import type { BrowserWindow } from './browserWindow'
import type { WebContents } from './webContents'

const open = new Set<BrowserWindow>()
let lastId = 0
let onLastClosed = () => {}

export function nextWindowId(): number {
  return ++lastId
}

export function windows(): BrowserWindow[] {
  return [...open]
}

/** Main frames only; iframes do not map to a window. */
export function contentsOfFrame(frame: string): WebContents | undefined {
  return windows().find((window) => window.frameId === frame)?.webContents as unknown as WebContents | undefined
}

export function register(window: BrowserWindow): void {
  open.add(window)
}

export function forget(window: BrowserWindow): void {
  open.delete(window)
  // The window's own listeners are notified first.
  if (open.size === 0) setImmediate(() => open.size === 0 && onLastClosed())
}

export function whenAllClosed(listener: () => void): void {
  onLastClosed = listener
}

/** Returns whether every window agreed to close. */
export function closeAllWindows(): boolean {
  for (const window of windows()) window.close()
  return open.size === 0
}
