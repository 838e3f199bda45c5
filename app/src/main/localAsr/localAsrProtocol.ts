import type { LocalAsrLoad, LocalAsrPartial, LocalAsrResult, LocalAsrSessionError } from '../../shared/localAsr'
import type { FromWorker, ToWorker } from '../workers/protocol'
import type { ModelFiles } from './localModelCatalog'

export interface RecognizerSetup {
  modelDir: string
  modelFiles: ModelFiles
  threads: number
  glossaryTerms: readonly string[]
}

interface ClipBenchmark {
  audioSeconds: number
  computeRtf: number | null
  textLength: number
}

/** Audio travels as the bytes of signed 16-bit little-endian mono samples at 16,000 Hz. */
export interface LocalAsrProtocol {
  requests: {
    load: { fields: RecognizerSetup; answer: LocalAsrLoad }
    start: { fields: { sessionId: string; language: string }; answer: { sessionId: string } }
    end: { fields: { sessionId: string }; answer: LocalAsrResult }
    transcribe: { fields: { pcm: Uint8Array; language: string }; answer: LocalAsrResult }
    benchmark: { fields: { clipPath: string }; answer: ClipBenchmark }
  }
  notices: { type: 'audio'; sessionId: string; pcm: Uint8Array } | { type: 'cancel'; sessionId: string }
  events: ({ type: 'partial' } & LocalAsrPartial) | ({ type: 'error' } & LocalAsrSessionError)
}

export type LocalAsrWorkerMessage = ToWorker<LocalAsrProtocol> | FromWorker<LocalAsrProtocol>
