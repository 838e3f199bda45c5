/** A worker process as the main process sees it: requests that are answered, and an end that can be awaited. */
import path from 'node:path'
import { app, utilityProcess } from 'electron'
import type { FromWorker, Protocol, ResultMessage } from './protocol'

export interface WorkerProcess<P extends Protocol> {
  /** Has no time limit: it fails when the worker does, or when it stops. */
  request<Type extends keyof P['requests']>(
    type: Type,
    fields: P['requests'][Type]['fields'],
    /** Gets the events that carry this request's id. */
    onEvent?: (event: P['events']) => void,
  ): Promise<P['requests'][Type]['answer']>
  post(notice: P['notices']): void
  /** Fails the waiting requests at once. Resolves when the process has exited. */
  stop(): Promise<void>
}

interface WorkerOptions<P extends Protocol> {
  /** The worker's entry in the build. */
  script: string
  /** What the system's task manager shows. */
  serviceName: string
  /** What a request fails with when the worker stops or crashes. */
  stoppedMessage: string
  /** Gets the events that belong to no request. */
  onEvent?: (event: P['events']) => void
  /** The process ended without being asked to. Called before the waiting requests fail. */
  onCrash: (exitCode: number) => void
}

interface WaitingRequest<P extends Protocol> {
  resolve: (answer: never) => void
  reject: (error: Error) => void
  onEvent?: (event: P['events']) => void
}

let lastRequestId = 0

export function startWorker<P extends Protocol>(options: WorkerOptions<P>): WorkerProcess<P> {
  const child = utilityProcess.fork(path.join(app.getAppPath(), 'build', `${options.script}.js`), [], {
    serviceName: options.serviceName,
    // The runtimes print what they were given, such as glossary terms, and that must stay out of every log.
    stdio: 'ignore',
  })
  const waiting = new Map<number, WaitingRequest<P>>()
  let isStopped = false

  function failWaiting(): void {
    for (const { reject } of waiting.values()) reject(new Error(options.stoppedMessage))
    waiting.clear()
  }

  function settle({ requestId, payload, error }: ResultMessage): void {
    const request = waiting.get(requestId)
    waiting.delete(requestId)
    if (error === undefined) request?.resolve(payload as never)
    else request?.reject(new Error(error))
  }

  child.on('message', (message: FromWorker<P> & { requestId?: number }) => {
    if (isStopped) return
    if (message.type === 'result') settle(message as ResultMessage)
    else if (message.requestId === undefined) options.onEvent?.(message)
    else waiting.get(message.requestId)?.onEvent?.(message)
  })
  // Without a listener, an "error" event would throw. The exit that follows it is handled below.
  child.on('error', (type) => console.error(`${options.serviceName} failed: ${type}`))
  const exited = new Promise<void>((resolve) => {
    child.once('exit', (exitCode) => {
      resolve()
      if (isStopped) return
      isStopped = true
      options.onCrash(exitCode)
      failWaiting()
    })
  })

  return {
    request: (type, fields, onEvent) =>
      new Promise((resolve, reject) => {
        if (isStopped) throw new Error(options.stoppedMessage)
        const requestId = ++lastRequestId
        child.postMessage({ ...fields, type, requestId })
        waiting.set(requestId, { resolve, reject, onEvent })
      }),
    post(notice) {
      if (!isStopped) child.postMessage(notice)
    },
    stop() {
      if (isStopped) return exited
      isStopped = true
      failWaiting()
      // A process that has not spawned yet cannot be killed.
      if (!child.kill()) child.once('spawn', () => child.kill())
      return exited
    },
  }
}
