/**
 * Soniox expects a key with the socket's handshake. A page can only send one as a subprotocol, whose characters are
 * restricted, so it hands any other key to this module just before it opens the socket.
 */
import type { Session } from 'electron'
import { liveSpeechAddresses } from '../../shared/serviceAddresses'

/** A key whose socket was never opened must not wait for the next one. */
const HANDSHAKE_WAIT_MS = 5000

/** In the order in which the sockets are opened. */
const waitingKeys = new Set<string>()

export function addKeyToNextSonioxHandshake(key: string): void {
  waitingKeys.add(key)
  setTimeout(() => waitingKeys.delete(key), HANDSHAKE_WAIT_MS).unref()
}

export function setupSonioxHandshakes(session: Session): void {
  const addresses = Object.values(liveSpeechAddresses.soniox).map(withoutQuery)
  session.webRequest.onBeforeSendHeaders(({ url, requestHeaders }, respond) => {
    const [key] = addresses.includes(withoutQuery(url)) ? waitingKeys : []
    if (!key) return respond({})
    waitingKeys.delete(key)
    respond({ requestHeaders: { ...requestHeaders, Authorization: `Bearer ${key}` } })
  })
}

function withoutQuery(address: string): string {
  const { origin, pathname } = new URL(address)
  return origin + pathname
}
