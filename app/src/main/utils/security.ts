import path from 'node:path'
import { fileURLToPath } from 'node:url'
import {
  app,
  type BrowserWindow,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
  type Session,
  type WebContents,
} from 'electron'
import { openExternalLink } from '../security/externalLinks'
import { addRequestFilter } from '../security/requestFilters'
import { DEVELOPMENT_SERVER, usesDevelopmentServer } from './runMode'

/** Whether a window of the application may show the address, and a page at that address may use the request channels. */
export function isAllowedUrl(address: string): boolean {
  const url = URL.parse(address)
  if (!url) return false
  if (url.protocol === 'file:') return isInBuildFolder(url)
  return usesDevelopmentServer() && url.origin === DEVELOPMENT_SERVER
}

function isInBuildFolder(url: URL): boolean {
  try {
    const relative = path.relative(path.join(app.getAppPath(), 'build'), fileURLToPath(url))
    // On Windows, the relative path to another drive or computer is absolute.
    return relative.split(path.sep)[0] !== '..' && !path.isAbsolute(relative)
  } catch {
    // Not a local file: the URL has a foreign host or an encoded slash.
    return false
  }
}

/** Otherwise a `file:` page could read any of the user's files, or show one in a frame. */
export function blockForeignFiles(session: Session): void {
  addRequestFilter(session, ({ url }) => {
    if (!url.startsWith('file:') || isAllowedUrl(url)) return true
    console.warn(`[Security] Blocked request for a file outside the application: ${url}`)
    return false
  })
}

/** Keeps a window on the application's own pages: links to expected sites go to the system's browser, and no page opens a window. */
export function setupPageSecurity(page: WebContents): void {
  page.on('will-navigate', (event) => {
    if (isAllowedUrl(event.url)) return
    event.preventDefault()
    console.warn(`[Security] Blocked unauthorized navigation to: ${event.url}`)
    if (isWebAddress(event.url)) openInBrowser(event.url)
  })
  page.setWindowOpenHandler(({ url }) => {
    if (isWebAddress(url)) {
      console.info(`[Security] Opening external URL in system browser: ${url}`)
      openInBrowser(url)
    } else {
      console.warn(`[Security] Blocked request to open new window with URL: ${url}`)
    }
    return { action: 'deny' }
  })
  page.on('will-attach-webview', (event) => {
    event.preventDefault()
    console.warn('[Security] Blocked webview creation.')
  })
}

/**
 * Throws unless the request comes from a page of the application and, if `trustedWindows` is given, from one of them. A
 * list with no live window trusts no sender.
 */
export function assertTrustedSender(
  { sender, senderFrame }: Pick<IpcMainEvent | IpcMainInvokeEvent, 'sender' | 'senderFrame'>,
  trustedWindows?: readonly (BrowserWindow | undefined)[],
): void {
  if (senderFrame && !isAllowedUrl(senderFrame.url)) {
    console.error(`[Security] IPC blocked from untrusted URL: ${senderFrame.url || 'unknown'}`)
    throw new Error('Unauthorized IPC sender')
  }
  if (!trustedWindows) return
  if (!trustedWindows.some((window) => window && !window.isDestroyed() && window.webContents === sender)) {
    console.error('[Security] IPC blocked: Sender is not from a trusted window.')
    throw new Error('Unauthorized IPC sender window')
  }
}

const isWebAddress = (address: string) => /^https?:/i.test(address)

function openInBrowser(address: string): void {
  openExternalLink(address).catch((error) => console.error('[Security] Could not open the system browser:', error))
}
