import type { BrowserWindow } from 'electron'

/** The owner of a window that is made when it is needed, and made anew should it be gone. */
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
