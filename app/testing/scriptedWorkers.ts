/** Worker processes that do only what the test tells them to, for tests about the order of events in the main process. */
import { EventEmitter } from 'node:events'
import { vi } from 'vitest'
import { utilityProcess } from './electron'

interface Message {
  type: string
  requestId?: number
  [field: string]: unknown
}

export class ScriptedWorker extends EventEmitter {
  readonly received: Message[] = []
  private readonly answered = new Set<Message>()
  isKilled = false
  /** Set to false for a process that is slow to exit; `exit` then ends it. */
  exitsWhenKilled = true

  get types(): string[] {
    return this.received.map(({ type }) => type)
  }

  postMessage(message: Message): void {
    this.received.push(message)
  }

  kill(): boolean {
    this.isKilled = true
    if (this.exitsWhenKilled) queueMicrotask(() => this.exit())
    return true
  }

  exit(): void {
    this.emit('exit', 1)
  }

  /** Waits for the oldest request of this type that has no answer yet. */
  asked(type: string): Promise<Message> {
    return vi.waitUntil(
      () => this.received.find((message) => message.type === type && !this.answered.has(message)),
      WAIT,
    )
  }

  /** An error is sent as the request's failure. */
  async answer(type: string, payload: object = {}): Promise<void> {
    const request = await this.asked(type)
    this.answered.add(request)
    const outcome = payload instanceof Error ? { error: payload.message } : { payload }
    this.emit('message', { type: 'result', requestId: request.requestId, ...outcome })
  }
}

const WAIT = { timeout: 10_000, interval: 2 }

export function scriptWorkers() {
  const started: ScriptedWorker[] = []
  utilityProcess.fork.mockImplementation(() => {
    const worker = new ScriptedWorker()
    started.push(worker)
    return worker as unknown as Electron.UtilityProcess
  })
  return { started, at: (index: number) => vi.waitUntil(() => started[index], WAIT) }
}
