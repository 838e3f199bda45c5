/** Sends messages to pages. It does not import the window manager, so that the window modules can use it. */
import type { BrowserWindow, WebContents } from 'electron'
import type { WindowMessages } from '../../shared/channels'

/** Does nothing if the page is missing or destroyed. */
export function sendToPage<Name extends keyof WindowMessages>(
  page: WebContents | null | undefined,
  name: Name,
  ...args: WindowMessages[Name]
) {
  if (page && !page.isDestroyed()) page.send(name, ...args)
}

/** Does nothing if the window is missing or destroyed. */
export function sendToWindow<Name extends keyof WindowMessages>(
  window: BrowserWindow | null | undefined,
  name: Name,
  ...args: WindowMessages[Name]
) {
  if (window && !window.isDestroyed()) sendToPage(window.webContents, name, ...args)
}
