import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import { MessageChannel, receiveMessageOnPort, Worker } from 'node:worker_threads'
import type { DisplayEvents } from './messages'
import type { DisplayCommands } from './worker'

type Arguments<Name extends keyof DisplayCommands> = Parameters<DisplayCommands[Name]>
type Answer<Name extends keyof DisplayCommands> = Awaited<ReturnType<DisplayCommands[Name]>>

/** The display as the main thread sees it. Commands are obeyed in the order in which they are given. */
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
    this.worker.postMessage({ command, values, wanted: null, id: ++this.lastId })
  }

  ask<Name extends keyof DisplayCommands>(command: Name, ...values: Arguments<Name>): Promise<Answer<Name>> {
    const id = ++this.lastId
    this.worker.postMessage({ command, values, wanted: 'later', id })
    return new Promise((resolve, reject) => this.waiting.set(id, { resolve, reject }))
  }

  askSync<Name extends keyof DisplayCommands>(command: Name, ...values: Arguments<Name>): Answer<Name> {
    const before = Atomics.load(this.signal, 0)
    this.worker.postMessage({ command, values, wanted: 'now', id: ++this.lastId })
    Atomics.wait(this.signal, 0, before, 5000)
    const received = receiveMessageOnPort(this.answers.port1)
    if (!received || received.message.error) throw new Error(received?.message.error ?? 'The display does not answer')
    return received.message.value
  }

  /** The thread alone does not keep a finished application alive. */
  unref(): void {
    this.worker.unref()
  }
}
