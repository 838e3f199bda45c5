import type { BrowserWindow, WebContents } from 'electron'

export function bringToFront(window: BrowserWindow | undefined): void {
  if (!window || window.isDestroyed()) return
  if (window.isMinimized()) window.restore()
  if (!window.isVisible()) window.show()
  window.focus()
}

/** Runs the action now or, if the page is loading or has crashed, once it has loaded. */
export function whenPageLoaded(page: WebContents, action: () => void): void {
  if (page.isLoading() || page.isCrashed()) page.once('did-stop-loading', () => whenPageLoaded(page, action))
  else action()
}
