/** What pages and the main process exchange about the on-device text models. */
import type { ModelState } from './localModels'

export interface LocalLlmModel {
  id: string
  label: string
  filename: string
  urls: string[]
  sizeBytes: number
  /** Empty until `npm run pin-models` has fetched it. */
  sha256: string
  license: string
  minRamGiB: number
  /** The model reasons aloud unless its chat template tells it not to. */
  disableThinking?: boolean
}

export type LocalLlmStatus = ModelState

export interface LocalLlmDescription extends LocalLlmModel {
  status: LocalLlmStatus
  /** The computer's memory. */
  ramGiB: number
}

export interface LocalLlmOverview {
  models: LocalLlmDescription[]
  activeModelId: string
}

export interface LocalLlmBenchmark {
  modelId: string
  loadMs: number
  rewriteMs: number
  tokensPerSecond: number | null
  rating: 'fast' | 'ok' | 'slow' | null
}

export interface LocalLlmMessage {
  role: 'system' | 'user' | 'assistant'
  content: string
}

export interface LocalLlmRequest {
  /** The last one is the current request. */
  messages: LocalLlmMessage[]
  maxTokens: number
  /** Not read: the model always runs at temperature 0. */
  temperature?: number
  /** Allows dropping the oldest exchanges when the request does not fit the context. */
  trimHistory?: boolean
  /** In GBNF notation. */
  grammar?: string
}

/** What the worker measures of one generation. */
export interface LocalLlmRunTiming {
  prepareMs: number
  firstTokenMs: number | null
  firstTextMs: number | null
  inferenceMs: number
  generationAfterFirstTokenMs: number | null
  promptTokens: number | null
  /** How many of the prompt's tokens the context had already evaluated. */
  matchingPrefixTokens: number | null
  evaluatedInputTokens: number | null
  outputTokens: number | null
}

/** Local Ask's jobs are "actions", and each supersedes the one before. "dictation" jobs are independent. */
export type LocalLlmScope = 'actions' | 'dictation'

/** Times and counts only, never any text. After a cold start it also holds the phases of the load. */
export interface LocalLlmTiming extends LocalLlmRunTiming {
  jobId: number
  modelId: string
  scope: LocalLlmScope
  runId: string | null
  queueMs: number
  verifyMs: number
  coldStart: boolean
  loadMs: number
  workerRoundTripMs: number
  totalMs: number
}

export interface LocalLlmResult<Timing = LocalLlmTiming> {
  text: string
  /** Generation stopped at the token limit. */
  truncated: boolean
  firstTokenMs: number | null
  wallMs: number
  timing: Timing
}

export interface LocalPromptJob {
  /** 1 to 100 letters, digits, "_" or "-"; it names the job for a cancel. */
  requestId: string
  text: string
  prompt: string
  runId?: string | null
}

export interface LocalPromptAnswer {
  text: string
  modelId: string
  timing: LocalLlmTiming
}
