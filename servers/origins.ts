import type { IncomingMessage, ServerResponse } from 'node:http'

/**
 * Any website the user has open can send requests to this machine. Only the application's pages are allowed, plus
 * programs, which send no origin. The application's file pages send "file://"; "null" can come from any site's
 * sandboxed frame.
 */
export function isFromForeignPage({ headers: { origin }, socket }: IncomingMessage) {
  // The application's pages always use port 3000, even when a test maps it to another.
  const served = [`localhost:${socket.localPort}`, `127.0.0.1:${socket.localPort}`, 'localhost:3000']
  return origin !== undefined && origin !== 'file://' && !served.some((host) => origin === `http://${host}`)
}

/** File pages have a different origin from the services, so they need CORS headers to read the responses. */
export function letPageRead(request: IncomingMessage, response: ServerResponse) {
  response.setHeader('Access-Control-Allow-Origin', '*')
  response.setHeader('Access-Control-Expose-Headers', '*')
  if (request.method !== 'OPTIONS') return
  response.setHeader('Access-Control-Allow-Methods', request.headers['access-control-request-method'] ?? '*')
  response.setHeader('Access-Control-Allow-Headers', request.headers['access-control-request-headers'] ?? '*')
}
