import { errorMessage } from '../../shared/errors'
import { downloadError } from '../modelDownload/downloadError'
import { startWorker } from '../workers/workerProcess'
import type { LocalLlmProtocol } from './localLlmProtocol'

/** Fails if the text models' runtime does not start here, for example because its libraries need a newer system. */
export async function checkRuntime(): Promise<void> {
  const worker = startWorker<LocalLlmProtocol>({
    script: 'localLlmWorker',
    serviceName: 'Vudedir Local Text Actions',
    stoppedMessage: 'The process ended',
    onCrash: (exitCode) => console.warn('[localLlm] the runtime does not start', { exitCode }),
  })
  try {
    await worker.request('start', {})
  } catch (error) {
    throw downloadError('runtime', errorMessage(error))
  } finally {
    void worker.stop()
  }
}
