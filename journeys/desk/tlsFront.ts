/*
 * Accepts HTTPS and secure WebSocket connections on a free loopback port and passes them on
 * unencrypted to the port of the pages server. Ordinary requests are forwarded through Node's HTTP
 * client, upgrades through a raw socket. The desk's host rule leads every subdomain to this one
 * port, so the returned addresses differ only in name, scheme and path.
 */
import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { request as forward } from 'node:http'
import { createServer } from 'node:https'
import { type AddressInfo, connect } from 'node:net'
import { pipeline } from 'node:stream'
import { onTestFinished } from 'vitest'
import type { Servers } from '../../servers/start'
import type { Desk } from '.'

const DOMAIN = 'vudedir.test'

/**
 * Call before the application starts. Serves the services over TLS on every subdomain of a test domain, like a
 * deployment, and points the application at that backend. Needed because the Local network lock allows all localhost
 * traffic.
 */
export async function serveOverTls(desk: Desk, servers: Servers) {
  const selfSigned = `req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=${DOMAIN} -keyout - -out -`
  // OpenSSL writes the key and the certificate to the same output, so this one PEM buffer serves
  // as both options below.
  const keyAndCertificate = execFileSync('openssl', selfSigned.split(' '), { stdio: 'pipe' })
  const { port } = new URL(servers.addresses.pages)
  const front = createServer({ key: keyAndCertificate, cert: keyAndCertificate }, (request, response) => {
    const { url: path, method } = request
    // The original Host header is kept, so the inner server still sees the subdomain that was
    // asked for.
    const headers = { ...request.headers, 'x-forwarded-proto': 'https' }
    const inner = forward({ host: '127.0.0.1', port, path, method, headers, agent: false }, (answer) => {
      response.writeHead(answer.statusCode ?? 502, answer.headers)
      pipeline(answer, response, () => {})
    })
    pipeline(request, inner, (error) => error && response.destroy())
  }).listen(0, '127.0.0.1')
  front.on('upgrade', ({ url, headers }, socket) => {
    // Node has already consumed the request's head, so it is written again by hand before the two
    // sockets are joined in both directions.
    const inner = connect(Number(port), '127.0.0.1')
    const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}\r\n`)
    inner.write(`GET ${url} HTTP/1.1\r\n${lines.join('')}\r\n`)
    pipeline(socket, inner, socket, () => {})
  })
  // The port is chosen by the system and can be read only once the server listens.
  await once(front, 'listening')
  onTestFinished(() => void front.close().closeAllConnections())

  const addresses = {
    backend: `https://backend.${DOMAIN}/backend`,
    cloud: `https://cloud.${DOMAIN}/cloud`,
    speech: `wss://cloud.${DOMAIN}/speech`,
    automation: `https://automation.${DOMAIN}/automation`,
  }
  desk.shortcut.hostRules.push(`MAP *.${DOMAIN} 127.0.0.1:${(front.address() as AddressInfo).port}`)
  desk.shortcut.switches.push('--ignore-certificate-errors')
  Object.assign(desk.environment, { VUDEDIR_SUPABASE_URL: addresses.backend })
  return addresses
}
