import type { Session } from 'electron'
import { buildCsp } from '../../shared/contentSecurityPolicy'
import { isDevelopmentMode } from '../utils/runMode'

/** Sets the application's content security policy on every response of the session, replacing any existing one. */
export function setupContentSecurityPolicy(session: Session): void {
  const policy = buildCsp(isDevelopmentMode())
  session.webRequest.onHeadersReceived(({ responseHeaders = {} }, respond) => {
    const others = Object.entries(responseHeaders).filter(([name]) => name.toLowerCase() !== 'content-security-policy')
    respond({ responseHeaders: { ...Object.fromEntries(others), 'Content-Security-Policy': [policy] } })
  })
}
