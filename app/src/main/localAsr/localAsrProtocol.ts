import type { LocalAsrLoad, LocalAsrPartial, LocalAsrResult, LocalAsrSessionError } from '../../shared/localAsr'
import type { FromWorker, ToWorker } from '../workers/protocol'
import type { ModelFiles } from './localModelCatalog'

export interface RecognizerSetup {
  modelDir: string
  modelFiles: ModelFiles
  threads: number
  glossaryTerms: readonly string[]
}

/** Audio travels as the bytes of signed 16-bit little-endian mono samples at 16,000 Hz. */
export interface LocalAsrProtocol {
  requests: {
    load: { fields: RecognizerSetup; answer: LocalAsrLoad }
    start: { fields: { sessionId: string; language: string }; answer: { sessionId: string } }
    /** A block of a recording, answered once it is decoded. The audio of a dictation is sent as notices. */
    decode: { fields: { sessionId: string; pcm: Uint8Array }; answer: undefined }
    end: { fields: { sessionId: string }; answer: LocalAsrResult }
  }
  notices: { type: 'audio'; sessionId: string; pcm: Uint8Array } | { type: 'cancel'; sessionId: string }
  events: ({ type: 'partial' } & LocalAsrPartial) | ({ type: 'error' } & LocalAsrSessionError)
}

export type LocalAsrWorkerMessage = ToWorker<LocalAsrProtocol> | FromWorker<LocalAsrProtocol>
