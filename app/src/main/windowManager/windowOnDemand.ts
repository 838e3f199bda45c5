import type { BrowserWindow } from 'electron'

/** Holds a window that is created on first use, and again if it was destroyed. */
export function windowOnDemand(create: () => BrowserWindow) {
  let window: BrowserWindow | undefined
  const get = () => (window?.isDestroyed() ? undefined : window)
  return {
    get,
    ensure(): BrowserWindow {
      window = get() ?? create()
      return window
    },
  }
}
