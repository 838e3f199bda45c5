import type { Readable, Writable } from 'node:stream'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping'

type Commands = ProtocolMapping.Commands
type Events = ProtocolMapping.Events
type Listener = (params: never, session: string | undefined) => void

/** The DevTools protocol over two pipes, as NUL-terminated JSON messages. No port is opened. */
export class ProtocolConnection {
  private readonly waiting = new Map<number, { resolve: (result: never) => void; reject: (error: Error) => void }>()
  private readonly listeners = new Map<string, Set<Listener>>()
  private parts: Buffer[] = []
  private lastId = 0

  constructor(
    input: Readable,
    private readonly output: Writable,
  ) {
    input.on('data', (data: Buffer) => this.receive(data))
    // Both pipes break when the browser exits. The caller learns about that from the process.
    input.on('error', () => {})
    output.on('error', () => {})
  }

  send<Name extends keyof Commands>(
    method: Name,
    params?: Commands[Name]['paramsType'][0],
    sessionId?: string,
  ): Promise<Commands[Name]['returnType']> {
    const id = ++this.lastId
    this.output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    return new Promise((resolve, reject) => this.waiting.set(id, { resolve, reject }))
  }

  /** For commands that no longer matter if the page has closed in the meantime. */
  post<Name extends keyof Commands>(method: Name, params?: Commands[Name]['paramsType'][0], sessionId?: string): void {
    this.send(method, params, sessionId).catch(() => {})
  }

  on<Name extends keyof Events>(
    event: Name,
    listener: (params: Events[Name][0], session: string | undefined) => void,
  ): () => void {
    const listeners = this.listeners.get(event) ?? new Set<Listener>()
    this.listeners.set(event, listeners.add(listener as Listener))
    return () => listeners.delete(listener as Listener)
  }

  /** A message can arrive in thousands of chunks, so they are joined only once it is complete. */
  private receive(data: Buffer): void {
    let start = 0
    for (let end = data.indexOf(0); end !== -1; end = data.indexOf(0, start)) {
      const message = Buffer.concat([...this.parts, data.subarray(start, end)]).toString()
      this.parts = []
      start = end + 1
      this.dispatch(JSON.parse(message))
    }
    if (start < data.length) this.parts.push(data.subarray(start))
  }

  private dispatch(message: {
    id?: number
    method: string
    params: never
    result: never
    error?: { message: string }
    sessionId?: string
  }): void {
    if (message.id === undefined) {
      for (const listener of [...(this.listeners.get(message.method) ?? [])]) {
        try {
          listener(message.params, message.sessionId)
        } catch (error) {
          // An error in an application listener counts as uncaught, and later messages still arrive.
          queueMicrotask(() => {
            throw error
          })
        }
      }
      return
    }
    const waiting = this.waiting.get(message.id)
    this.waiting.delete(message.id)
    if (message.error) waiting?.reject(new Error(message.error.message))
    else waiting?.resolve(message.result)
  }
}
