/** Receives sign-in links from the browser and forwards them to the main page. */
import path from 'node:path'
import { app } from 'electron'
import type { AuthDeepLinkPayload } from '../../shared/signIn'
import { sendToWindow } from '../messaging/channels'
import { bringToFront, whenPageLoaded } from '../utils/windows'
import { getWindow } from '../windowManager'
import { AUTH_PROTOCOL, normalizeAuthDeepLinkInput, parseAuthDeepLink } from './signInLinkFormat'

/** Links that arrived before the main window existed. */
const waitingPayloads: AuthDeepLinkPayload[] = []

export function registerSignInScheme(): void {
  if (!process.defaultApp) {
    app.setAsDefaultProtocolClient(AUTH_PROTOCOL)
    return
  }
  // When running from source, the system must launch the runtime with the application's folder.
  const folder = process.argv[1]
  if (folder) app.setAsDefaultProtocolClient(AUTH_PROTOCOL, process.execPath, [path.resolve(folder)])
}

/** macOS delivers an opened link as an event; other systems pass it on the command line. */
export function listenForOpenedLinks(): void {
  app.on('open-url', (event, link) => {
    event.preventDefault()
    dispatchAuthPayload(parseAuthDeepLink(link))
  })
}

export function inspectCommandLineForAuthUrl(commandLine: readonly string[]): void {
  const link = commandLine.find((argument) => normalizeAuthDeepLinkInput(argument))
  if (link) dispatchAuthPayload(parseAuthDeepLink(link))
}

function dispatchAuthPayload(payload: AuthDeepLinkPayload | null): void {
  console.log('[Auth] Dispatching auth event', {
    type: 'authentication',
    event: payload?.event ?? null,
    hasCredentials: payload !== null,
  })
  if (!payload) return
  const window = getWindow('main')
  if (!window) {
    waitingPayloads.push(payload)
    return
  }
  whenPageLoaded(window.webContents, () => sendToWindow(window, 'deep-link-auth', payload))
  bringToFront(window)
}

export function dispatchWaitingAuthPayloads(): void {
  for (const payload of waitingPayloads.splice(0)) dispatchAuthPayload(payload)
}
