import type { LocalLlmRequest, LocalLlmResult, LocalLlmRunTiming } from '../../shared/localLlm'
import type { FromWorker, ToWorker } from '../workers/protocol'

export interface ModelSetup {
  modelPath: string
  disableThinking: boolean
  threads: number
}

/** How long each step of a load took, and facts about the device. They only reach the log. */
export type LoadPhases = Record<string, number | string | boolean>

export interface LocalLlmProtocol {
  requests: {
    /** Starts the runtime without a model. */
    start: { fields: object; answer: undefined }
    load: { fields: ModelSetup; answer: LoadPhases }
    prime: { fields: { system: string }; answer: { primeMs: number } }
    run: { fields: { request: LocalLlmRequest }; answer: LocalLlmResult<LocalLlmRunTiming> }
  }
  notices: { type: 'cancel' }
  events: { type: 'token'; requestId: number; text: string }
}

export type LocalLlmWorkerMessage = ToWorker<LocalLlmProtocol> | FromWorker<LocalLlmProtocol>
