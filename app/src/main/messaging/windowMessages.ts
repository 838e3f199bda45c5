/** The main process's way to speak to a page. It needs no window by name, so that windows can use it themselves. */
import type { BrowserWindow, WebContents } from 'electron'
import type { WindowMessages } from '../../shared/channels'

/** Sends to a page; one that is gone gets nothing. */
export function sendToPage<Name extends keyof WindowMessages>(
  page: WebContents | null | undefined,
  name: Name,
  ...args: WindowMessages[Name]
) {
  if (page && !page.isDestroyed()) page.send(name, ...args)
}

/** Sends to a window's page; a window that is absent or gone gets nothing. */
export function sendToWindow<Name extends keyof WindowMessages>(
  window: BrowserWindow | null | undefined,
  name: Name,
  ...args: WindowMessages[Name]
) {
  if (window && !window.isDestroyed()) sendToPage(window.webContents, name, ...args)
}
