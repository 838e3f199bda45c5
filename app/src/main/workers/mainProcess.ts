/** The main process as a worker sees it. */
import { errorMessage } from '../../shared/errors'
import type { FromWorker, Protocol, ToWorker } from './protocol'

export function connectToMainProcess<P extends Protocol>() {
  const send = (message: FromWorker<P>) => process.parentPort.postMessage(message)
  return {
    send,
    onMessage(handle: (message: ToWorker<P>) => void): void {
      process.parentPort.on('message', ({ data }) => handle(data))
    },
    /** Starts the work at once, and sends its answer or its failure as the request's result. */
    async answer(requestId: number, work: () => unknown): Promise<void> {
      try {
        send({ type: 'result', requestId, payload: await work() })
      } catch (error) {
        send({ type: 'result', requestId, error: errorMessage(error) })
      }
    },
  }
}
