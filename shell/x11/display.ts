import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import { MessageChannel, receiveMessageOnPort, Worker } from 'node:worker_threads'
import type { HostWindow } from './hostWindow'
import type { DisplayEvents } from './messages'
import type { DisplayCommands, WindowCommand } from './worker'

type Arguments<Name extends keyof DisplayCommands> = Parameters<DisplayCommands[Name]>
type Answer<Name extends keyof DisplayCommands> = Awaited<ReturnType<DisplayCommands[Name]>>

const ANSWER_WAIT_MS = 5000

/** The main thread's interface to the display. Commands run in the order they are sent. */
export class DisplayClient extends EventEmitter<DisplayEvents> {
  private readonly signal = new Int32Array(new SharedArrayBuffer(4))
  private readonly answers = new MessageChannel()
  private readonly waiting = new Map<number, { resolve: (value: never) => void; reject: (error: Error) => void }>()
  private readonly worker: Worker
  private lastId = 0

  constructor() {
    super()
    const workerData = { signal: this.signal, answers: this.answers.port2 }
    this.worker = new Worker(join(__dirname, 'worker.cjs'), { workerData, transferList: [this.answers.port2] })
    this.worker.on('message', (message) => {
      if (message.answer) this.settle(message.answer)
      else this.emit(message.name, ...message.values)
    })
  }

  private settle({ id, value, error }: { id: number; value?: unknown; error?: string }): void {
    const waiting = this.waiting.get(id)
    this.waiting.delete(id)
    if (error) waiting?.reject(new Error(error))
    else waiting?.resolve(value as never)
  }

  tell<Name extends keyof DisplayCommands>(command: Name, ...values: Arguments<Name>): void {
    this.post(command, values, null)
  }

  tellWindow<Name extends WindowCommand>(window: number, command: Name, ...values: Parameters<HostWindow[Name]>): void {
    this.post('inWindow', [window, command, ...values], null)
  }

  ask<Name extends keyof DisplayCommands>(command: Name, ...values: Arguments<Name>): Promise<Answer<Name>> {
    const id = this.post(command, values, 'later')
    return new Promise((resolve, reject) => this.waiting.set(id, { resolve, reject }))
  }

  /** Blocks until the reply arrives, like Electron's synchronous calls. */
  askSync<Name extends keyof DisplayCommands>(command: Name, ...values: Arguments<Name>): Answer<Name> {
    const answer = this.waitForAnswer(this.post(command, values, 'now'))
    if (!answer || answer.error) throw new Error(answer?.error ?? 'The display is not responding')
    return answer.value
  }

  /** Skips late replies to earlier queries. */
  private waitForAnswer(id: number) {
    for (const end = Date.now() + ANSWER_WAIT_MS; Date.now() < end; ) {
      const before = Atomics.load(this.signal, 0)
      const received = receiveMessageOnPort(this.answers.port1)
      if (received?.message.id === id) return received.message
      if (!received) Atomics.wait(this.signal, 0, before, end - Date.now())
    }
  }

  private post(command: keyof DisplayCommands, values: unknown[], wanted: 'now' | 'later' | null): number {
    const id = ++this.lastId
    this.worker.postMessage({ command, values, wanted, id })
    return id
  }
}
