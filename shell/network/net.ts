/** Electron's `net.fetch`: main-process requests that obey the session's request rule and the browser switches. */
import { once } from 'node:events'
import http, { type IncomingMessage } from 'node:http'
import https from 'node:https'
import { isIP } from 'node:net'
import { Readable } from 'node:stream'
import { refuseUnknown } from '../missing'
import type { WebRequestRules } from './webRequest'

type Switches = Pick<Electron.CommandLine, 'hasSwitch' | 'getSwitchValue'>

const MAX_REDIRECTS = 20
const REDIRECTS = [301, 302, 303, 307, 308]
/**
 * The Response constructor throws if one of these statuses comes with a body, even an empty
 * stream.
 */
const WITHOUT_BODY = [204, 205, 304]

/**
 * The returned fetch sends one request at a time and follows redirects itself, because Node's http
 * module does not and the rules must see the new URL before it is requested.
 */
export function createNet(rules: WebRequestRules, switches: Switches) {
  async function fetch(input: string | Request, init?: RequestInit): Promise<Response> {
    const request = new Request(input, init)
    let { url, method } = request
    // Read into memory once, because a 307 or 308 redirect needs the same body again and a stream
    // could not be replayed.
    let body = request.body ? Buffer.from(await request.arrayBuffer()) : undefined
    // Allows the first request and 20 redirects, 21 requests in total. If the last one is answered
    // by yet another redirect, the loop ends and the error below is thrown.
    for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
      const details = { id: 0, url, method, referrer: '', timestamp: Date.now(), resourceType: 'other' as const }
      const ownHeaders = Object.fromEntries(request.headers)
      // The rules check every redirect, not only the first URL.
      const { cancel, requestHeaders: headers = ownHeaders } = await rules.check(details, ownHeaders)
      if (cancel) throw new Error('net::ERR_BLOCKED_BY_CLIENT')
      const answer = await send(
        new URL(url),
        { method, headers, signal: init?.signal ?? request.signal },
        body,
        switches,
      )
      const { statusCode = 0, headers: answered } = answer
      if (!REDIRECTS.includes(statusCode) || !answered.location) return responseOf(answer)
      // Nobody reads the body of a redirect, so its connection is closed here.
      answer.destroy()
      // Location may be relative: '/b' keeps the current scheme and host.
      url = new URL(answered.location, url).href
      // After 301, 302 or 303 the next request is a GET without a body, except that HEAD stays
      // HEAD. 307 and 308 keep both method and body.
      if (statusCode < 307 && method !== 'HEAD') [method, body] = ['GET', undefined]
    }
    throw new Error('net::ERR_TOO_MANY_REDIRECTS')
  }
  return refuseUnknown({ fetch } satisfies Partial<Electron.Net>, 'electron.net')
}

async function send(
  url: URL,
  options: { method: string; headers: Record<string, string | string[]>; signal: AbortSignal },
  body: Buffer | undefined,
  switches: Switches,
): Promise<IncomingMessage> {
  const isSecure = url.protocol === 'https:'
  const port = url.port || (isSecure ? '443' : '80')
  // The spread of mapHost comes after the URL and can replace the address to connect to. The host
  // header and servername still carry the requested name, so the server and the certificate check
  // see the original host.
  const request = (isSecure ? https : http).request(url, {
    ...options,
    ...mapHost(switches.getSwitchValue('host-resolver-rules'), url.hostname, port),
    headers: { ...options.headers, host: url.host },
    servername: isIP(url.hostname) ? '' : url.hostname,
    rejectUnauthorized: !switches.hasSwitch('ignore-certificate-errors'),
    agent: false,
  })
  // An error after the response has started reaches the reader through the body.
  request.on('error', () => {}).end(body)
  // once rejects if 'error' comes before 'response', so a failed connection makes fetch reject.
  const [answer] = await once(request, 'response')
  return answer
}

/** Chromium's comma-separated "MAP pattern[:port] host[:port]" rules. The first match wins. */
function mapHost(rules: string, hostname: string, port: string): { hostname: string; port: string } | undefined {
  for (const rule of rules.split(',')) {
    // Rules of another form are skipped. 'MAP *.test localhost:8080' gives the pattern '*.test',
    // the target 'localhost' and the port '8080'; without a port, the request keeps its own.
    const [, pattern, target, targetPort] = /^\s*MAP\s+(\S+)\s+([^\s:]+)(?::(\d+))?\s*$/i.exec(rule) ?? []
    if (!pattern || !target) continue
    // Dots and brackets are escaped before '*' becomes '.*', so '*.test' fits 'a.test' but not
    // 'atest'.
    const fits = new RegExp(`^${pattern.replace(/[.[\]]/g, '\\$&').replaceAll('*', '.*')}$`)
    if (fits.test(hostname) || fits.test(`${hostname}:${port}`)) return { hostname: target, port: targetPort ?? port }
  }
  return undefined
}

function responseOf(answer: IncomingMessage): Response {
  const { statusCode: status = 0, statusMessage: statusText } = answer
  const headers = Object.entries(answer.headers).map(([name, value]): [string, string] => [name, String(value)])
  // The body is streamed, so the Response is returned while data may still be arriving.
  const body = WITHOUT_BODY.includes(status) ? null : (Readable.toWeb(answer) as ReadableStream)
  return new Response(body, { status, statusText, headers })
}
