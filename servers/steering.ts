import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as delay } from 'node:timers/promises'
import { Hono } from 'hono'
import type { Backend } from './backend/backend'

/** A test's override for requests, including live speech sockets, whose path starts with `path`. */
export interface Instruction {
  path: string
  method?: string
  /** How many requests it applies to. By default all, until it is removed. */
  times?: number
  /** Milliseconds before anything happens. */
  delay?: number
  /** Drops the connection without a response, as if the server were down. */
  refuse?: boolean
  /** Sent instead of the service's response. The service never sees the request. */
  answer?: { status?: number; headers?: Record<string, string>; body?: unknown }
  /** The service responds, but the body stalls after this many bytes until `breakStalled` is called. */
  stallsAfterBytes?: number
  /** How a live speech socket behaves once it is open. */
  socket?: SocketInstruction
}

export interface SocketInstruction {
  /** Milliseconds until it closes by itself. */
  closesAfter?: number
  /** Accepts all messages and sends none. */
  isSilent?: boolean
  /** The transcript to return, regardless of the audio. */
  hears?: string
  /** The partial text that comes before `hears`; the same text by default. Without `hears`, the service hangs after it. */
  guesses?: string
  /** The only message before it closes, such as `{ error_code: 429, error_message: 'Too many requests' }`. */
  fails?: object
}

export type Steering = ReturnType<typeof createSteering>

/** Lets tests make the services fail, respond late, refuse connections or return a given response. */
export function createSteering() {
  const instructions = new Set<Instruction>()
  const watchers: string[][] = []
  const stalled: IncomingMessage[] = []

  return {
    /** Returns a function that removes the instruction. The oldest matching instruction wins. */
    tell(instruction: Instruction) {
      const own = { ...instruction }
      instructions.add(own)
      return () => void instructions.delete(own)
    },
    forget: () => instructions.clear(),
    /** Breaks the connections that `stallsAfterBytes` holds open. */
    breakStalled() {
      for (const request of stalled.splice(0)) request.socket.destroy()
    },
    /** Returns a list to which every later request is appended, such as "GET /cloud/health". */
    watch() {
      const requests: string[] = []
      watchers.push(requests)
      return requests
    },

    take(request: IncomingMessage) {
      for (const requests of watchers) requests.push(`${request.method} ${request.url}`)
      const found = [...instructions].find(
        ({ path, method }) => request.url?.startsWith(path) && (!method || method === request.method),
      )
      if (found?.times !== undefined && --found.times <= 0) instructions.delete(found)
      if (found?.stallsAfterBytes !== undefined) stalled.push(request)
      return found
    },
  }
}

/** Returns whether the request was handled. */
export async function carryOut(told: Instruction | undefined, request: IncomingMessage, response: ServerResponse) {
  if (told?.delay) await delay(told.delay)
  if (told?.stallsAfterBytes !== undefined) cutBody(response, told.stallsAfterBytes)
  if (told?.refuse) request.socket.destroy()
  else if (told?.answer) {
    const { status = 200, headers, body } = told.answer
    response.writeHead(status, { 'Content-Type': 'application/json', ...headers })
    response.end(typeof body === 'string' ? body : JSON.stringify(body))
  }
  return Boolean(told?.refuse || told?.answer)
}

function cutBody(response: ServerResponse, bytes: number) {
  const write = response.write.bind(response)
  let left = bytes
  function writeWhatIsLeft(chunk: Uint8Array | string = '') {
    const part = Buffer.from(chunk).subarray(0, left)
    left -= part.length
    if (part.length) write(part)
    return true
  }
  Object.assign(response, { write: writeWhatIsLeft, end: writeWhatIsLeft })
}

/** The same API over HTTP, for tests that run in a different process from the services. */
export function steeringRoutes(steering: Steering, { codeFor }: Pick<Backend, 'codeFor'>) {
  return new Hono()
    .post('/', async (c) => {
      steering.tell(await c.req.json())
      return c.body(null, 204)
    })
    .delete('/', (c) => {
      steering.forget()
      return c.body(null, 204)
    })
    .get('/codes/:email', (c) => c.text(codeFor(c.req.param('email')) ?? ''))
}
