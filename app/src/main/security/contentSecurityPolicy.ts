import type { Session } from 'electron'
import { liveSpeechAddresses } from '../../shared/serviceAddresses'
import { isDevelopmentMode } from '../utils/runMode'

const DEVELOPMENT_SOURCES = ['http://localhost:3000', 'ws://localhost:3000', 'ws://0.0.0.0:3000']

/** Sets the application's content security policy on every response of the session, replacing any existing one. */
export function setupContentSecurityPolicy(session: Session): void {
  const policy = buildCsp(isDevelopmentMode())
  session.webRequest.onHeadersReceived(({ responseHeaders = {} }, respond) => {
    const others = Object.entries(responseHeaders).filter(([name]) => name.toLowerCase() !== 'content-security-policy')
    respond({ responseHeaders: { ...Object.fromEntries(others), 'Content-Security-Policy': [policy] } })
  })
}

export function buildCsp(isDevelopment: boolean): string {
  return [
    "default-src 'self'",
    `script-src 'self'${isDevelopment ? " 'unsafe-eval'" : ''}`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob: https:",
    "font-src 'self' data:",
    ["connect-src 'self' https:", ...liveSpeechOrigins(), ...(isDevelopment ? DEVELOPMENT_SOURCES : [])].join(' '),
    "media-src 'self' blob: data:",
    "worker-src 'self' blob:",
    "object-src 'none'",
    "frame-ancestors 'none'",
    "base-uri 'self'",
    "form-action 'self'",
  ].join('; ')
}

/** `https:` does not cover WebSockets, so each live service is listed. */
function liveSpeechOrigins(): string[] {
  const { assemblyAi, deepgram, soniox, gladia, selfHosted, managedCloud } = liveSpeechAddresses
  const addresses = [
    ...[assemblyAi.eu, assemblyAi.global],
    ...[deepgram.global, deepgram.eu],
    ...[soniox.global, soniox.eu],
    ...[gladia.global, gladia.euWest, gladia.usWest],
    selfHosted,
    ...[managedCloud.eu, managedCloud.us],
  ]
  return [...new Set(addresses.filter(Boolean).map((address) => new URL(address).origin))]
}
