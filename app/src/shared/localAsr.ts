/** What pages and the main process exchange about on-device speech recognition. */
import type { ModelState } from './localModels'

/** Signed 16-bit little-endian mono samples at 16,000 Hz. */
export type Pcm = ArrayBuffer | ArrayBufferView

export type LocalModelStatus = { id: string } & ModelState

/** A download ends with the status "installed" or with an error. */
export type LocalAsrDownloadEvent = LocalModelStatus | { id: string; state: 'error'; message: string }

export interface StaticHardwareCheck {
  modelId: string
  supported: boolean
  blockers: ('unsupported-arch' | 'insufficient-ram' | 'insufficient-disk')[]
  warnings: ('low-ram' | 'few-cpu-cores')[]
  arch: string
  platform: string
  cpuModel: string | null
  logicalCpus: number
  totalRamBytes: number
  freeRamBytes: number
  freeDiskBytes: number | null
  requiredDiskBytes: number
}

export interface LocalModelDescription {
  id: string
  label: string
  kind: 'streaming' | 'offline'
  archiveSizeBytes: number
  installedSizeBytes: number
  languages: readonly string[]
  license: string
  status: LocalModelStatus
  hardware: StaticHardwareCheck
}

export interface LocalAsrBenchmark {
  audioSeconds: number
  /** Seconds of decoding for each second of audio. */
  computeRtf: number | null
  textLength: number
  verdict: 'fast-enough' | 'too-slow' | 'unknown'
  threads: number
}

export interface LocalAsrLoad {
  loadMs: number
  reused: boolean
  rssBytes: number
  glossaryTermCount?: number
  decodingMethod?: 'greedy_search' | 'modified_beam_search'
}

export interface RecognitionOptions {
  /** One of the application's language codes. Anything that the model does not know means automatic detection. */
  language?: string
  glossaryTerms?: readonly string[]
}

export type LocalAsrSessionStart =
  | { sessionId: string; cancelled: true }
  | {
      sessionId: string
      cancelled?: undefined
      sessionStartMs: number
      modelLoadWaitMs: number
      coldStart: boolean
      /** The audio that was held back while the model loaded. */
      queuedChunks: number
      queuedAudioMs: number
    }

export interface LocalAsrResult {
  text: string
  /** Subword tokens. One that starts a word begins with a space. */
  tokens: string[]
  /** For each token, its time in seconds from the start of the audio. */
  timestamps: number[]
  audioSeconds: number
  /** Time spent decoding after the last audio. */
  tailMs: number
  computeRtf: number | null
}

/** The session's whole text so far. */
export interface LocalAsrPartial {
  sessionId: string
  text: string
}

export interface LocalAsrSessionError {
  sessionId: string
  message: string
}
