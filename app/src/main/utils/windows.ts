import type { BrowserWindow, WebContents } from 'electron'

export function bringToFront(window: BrowserWindow | undefined): void {
  if (!window || window.isDestroyed()) return
  if (window.isMinimized()) window.restore()
  // On macOS only `show` makes Vudedir the active application, also for a visible window.
  if (!window.isVisible() || process.platform === 'darwin') window.show()
  window.focus()
}

/** Runs the action now or, if the page is loading or has crashed, once it has loaded. */
export function whenPageLoaded(page: WebContents, action: () => void): void {
  if (page.isLoading() || page.isCrashed()) page.once('did-stop-loading', () => whenPageLoaded(page, action))
  else action()
}
