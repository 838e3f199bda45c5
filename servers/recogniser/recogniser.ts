import { Worker } from 'node:worker_threads'
import { speechModel, speechModelIsInstalled } from './speechModel'

export interface Recogniser {
  /** Loads the model before it is needed, which takes a second. */
  prepare(): void
  /** Transcribes 16 kHz mono samples in the range -1 to 1. */
  hear(samples: Float32Array): Promise<string>
  stop(): Promise<void>
}

/** Nothing is loaded before the first use, since most runs of the services need no speech. */
export function createRecogniser(): Recogniser {
  const waiting = new Map<number, { resolve(text: string): void; reject(error: Error): void }>()
  let worker: Worker | undefined
  let lastId = 0

  function startWorker() {
    if (!speechModelIsInstalled()) {
      throw new Error('The speech model is missing. Install it with: npx tsx servers/recogniser/install.ts')
    }
    const started = new Worker(new URL('./worker.mjs', import.meta.url), { workerData: speechModel })
    started.on('message', ({ id, text }: { id: number; text: string }) => {
      waiting.get(id)?.resolve(text)
      waiting.delete(id)
    })
    started.on('error', (error) => {
      worker = undefined
      for (const request of waiting.values()) request.reject(error)
      waiting.clear()
    })
    return started
  }

  return {
    prepare() {
      if (speechModelIsInstalled()) worker ??= startWorker()
    },
    hear: (samples) =>
      new Promise((resolve, reject) => {
        worker ??= startWorker()
        const id = ++lastId
        waiting.set(id, { resolve, reject })
        worker.postMessage({ id, samples })
      }),
    async stop() {
      const ending = worker
      if (!ending) return
      const ended = new Promise((resolve) => ending.once('exit', resolve))
      // Terminating the worker while it decodes would crash the whole process.
      ending.postMessage('end')
      await ended
    },
  }
}
