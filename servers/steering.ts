import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as delay } from 'node:timers/promises'
import { Hono } from 'hono'
import type { Backend } from './backend/backend'

/** What a test wants to happen to requests, live speech sockets included, whose path begins with `path`. */
export interface Instruction {
  path: string
  method?: string
  /** How many requests it holds for; all, until it is taken back, when absent. */
  times?: number
  /** Milliseconds before anything happens. */
  delay?: number
  /** The connection drops without an answer, as if nobody listened. */
  refuse?: boolean
  /** Answered in place of the service, which never sees the request. */
  answer?: { status?: number; headers?: Record<string, string>; body?: unknown }
  /** The service answers, but after this many bytes of the body nothing more comes, until `breakStalled`. */
  stallsAfterBytes?: number
  /** How a live speech socket behaves once it is open. */
  socket?: SocketInstruction
}

export interface SocketInstruction {
  /** Milliseconds until it closes by itself. */
  closesAfter?: number
  /** Takes everything and says nothing. */
  isSilent?: boolean
  /** Heard in place of what the audio holds. */
  hears?: string
  /** The partial text that comes before `hears`; the same text by default. */
  guesses?: string
  /** The only message before it closes, such as `{ error_code: 429, error_message: 'Too many requests' }`. */
  fails?: object
}

export type Steering = ReturnType<typeof createSteering>

/** The one place where tests tell the services to fail, to be late, to refuse or to answer something given. */
export function createSteering() {
  const instructions = new Set<Instruction>()
  const watchers: string[][] = []
  const stalled: IncomingMessage[] = []

  return {
    /** Answers a function that takes the instruction back. The oldest fitting instruction holds. */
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
    /** Answers a list that gains every request from now on, such as "GET /cloud/health". */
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

/** Answers whether the request is dealt with. */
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

/** The same over HTTP, for tests in another process than the services. */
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
