import { createServer, type IncomingMessage, ServerResponse } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { getRequestListener } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { type AutomationOptions, createAutomation } from './automation/automation'
import { type BackendOptions, createBackend } from './backend/backend'
import { createCloud } from './cloud/cloud'
import { isFromForeignPage, letPageRead } from './origins'
import { createRecogniser } from './recogniser/recogniser'
import { createSpeech } from './speech/speech'
import { carryOut, createSteering, steeringRoutes } from './steering'
import { createGemini } from './vendors/gemini'
import { createOpenAi } from './vendors/openai'

/** How long `stop` waits for requests that are still being handled. */
const STOP_GRACE_MS = 1000

export interface ServersOptions extends BackendOptions, AutomationOptions {
  /** A port on 127.0.0.1. Defaults to any free port. */
  port?: number
  /** The built pages. */
  pagesFolder?: string
  /** Lets other processes steer the services over HTTP. For tests only. */
  steerable?: boolean
}

const KEEP_ALIVE_MS = 120_000

export type Servers = Awaited<ReturnType<typeof startServers>>

/** Serves the pages and all services on one port, the only one that pages are allowed to reach. */
export async function startServers({
  port = 0,
  pagesFolder = fileURLToPath(new URL('../app/build/pages', import.meta.url)),
  steerable = false,
  onFeedback,
  ...backendOptions
}: ServersOptions = {}) {
  // The default is five seconds. A client on a busy machine could send its next request just as the connection closes.
  const server = createServer({ keepAliveTimeout: KEEP_ALIVE_MS })
  // Listen first: if the port is taken, startup fails before a second process opens the same data.
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', resolve)
  })

  const steering = createSteering()
  const backend = await createBackend(backendOptions).catch((error) => {
    server.close()
    throw error
  })
  const recogniser = createRecogniser()
  const speech = createSpeech(recogniser)
  const automation = createAutomation({ onFeedback })

  const services = new Hono()
    .route('/backend', backend.routes)
    .route('/cloud', createCloud({ backend, recogniser, speech }))
    .route('/speech', speech.routes)
    .route('/automation', automation.routes)
    .route('/openai/v1', createOpenAi(recogniser))
    .route('/gemini', createGemini(recogniser))
  if (steerable) services.route('/steering', steeringRoutes(steering, backend))
  // Chromium asks for it in every window, and reports a 404 as an error in the page's console.
  services.get('/favicon.ico', (c) => c.body(null, 204))
  services.use(serveStatic({ root: pagesFolder, onFound: (_path, c) => c.header('Cache-Control', 'no-store') }))
  const runningRequests = new Set<Promise<Response>>()
  const answer = getRequestListener((request, env) => {
    const response = Promise.resolve(services.fetch(request, env))
    runningRequests.add(response)
    return response.finally(() => runningRequests.delete(response))
  })

  server.on('request', async (request, response) => {
    if (isFromForeignPage(request)) return void response.writeHead(403).end()
    letPageRead(request, response)
    if (request.method === 'OPTIONS') response.writeHead(204).end()
    else if (!(await carryOut(steering.take(request), request, response))) await answer(request, response)
  })

  server.on('upgrade', async (request: IncomingMessage, socket: Socket, head: Buffer) => {
    socket.on('error', () => socket.destroy())
    if (isFromForeignPage(request)) return void socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
    const told = steering.take(request)
    const refusal = new ServerResponse(request)
    refusal.assignSocket(socket)
    if (await carryOut(told, request, refusal)) refusal.once('finish', () => socket.end())
    else {
      refusal.detachSocket(socket)
      speech.connect(request, socket, head, told?.socket)
    }
  })

  return {
    addresses: addressesAt(`localhost:${(server.address() as AddressInfo).port}`),
    steering,
    backend,
    speech,
    recogniser,
    automation,
    async stop() {
      server.close()
      speech.stop()
      server.closeAllConnections()
      // A handler outlives its connection, and would fail on a closed database.
      await Promise.race([Promise.allSettled(runningRequests), wait(STOP_GRACE_MS, undefined, { ref: false })])
      await Promise.all([recogniser.stop(), backend.stop()])
    },
  }
}

/** The services' addresses as seen by a page that reaches them under this host name and port. */
export function addressesAt(host: string) {
  return {
    pages: `http://${host}/`,
    backend: `http://${host}/backend`,
    cloud: `http://${host}/cloud`,
    speech: `ws://${host}/speech`,
    automation: `http://${host}/automation`,
    openai: `http://${host}/openai/v1`,
    gemini: `http://${host}/gemini`,
  }
}
