import type { IncomingMessage, ServerResponse } from 'node:http'

/**
 * Any web site that the user has open can send requests to this machine. Only the application's pages may, and programs,
 * which name no origin. Its file pages name "file://"; "null" is what a sandboxed frame of any site sends.
 */
export function isFromForeignPage({ headers: { origin }, socket }: IncomingMessage) {
  // The application's pages always have port 3000, even where a test maps it to another.
  const served = [`localhost:${socket.localPort}`, `127.0.0.1:${socket.localPort}`, 'localhost:3000']
  return origin !== undefined && origin !== 'file://' && !served.some((host) => origin === `http://${host}`)
}

/** File pages have another origin than the services, so they need permission to read the answers. */
export function letPageRead(request: IncomingMessage, response: ServerResponse) {
  response.setHeader('Access-Control-Allow-Origin', '*')
  response.setHeader('Access-Control-Expose-Headers', '*')
  if (request.method !== 'OPTIONS') return
  response.setHeader('Access-Control-Allow-Methods', request.headers['access-control-request-method'] ?? '*')
  response.setHeader('Access-Control-Allow-Headers', request.headers['access-control-request-headers'] ?? '*')
}
