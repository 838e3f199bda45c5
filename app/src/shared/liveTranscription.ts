/** The contract between a recording and whatever turns its speech into text while it is still running. */
import type { RecordingMode } from './recordingState'

/** 16,000 samples a second, mono, signed 16-bit little-endian. */
export type LivePcmChunk = ArrayBuffer | ArrayBufferView<ArrayBuffer>

export type LiveProviderId =
  'soniox' | 'assemblyai' | 'deepgram' | 'gladia' | 'aws' | 'gemini' | 'whisperlivekit' | 'local'

/** The options of a recording's live run. Absent lists are read from the settings once, when the run starts. */
export interface LiveSessionOptions {
  /** The recording's id. It identifies the run in every table, metric and log line. */
  runId?: string
  recordingMode?: RecordingMode
  /** The language to write in; "auto" keeps the spoken one. */
  language?: string
  startTapAt?: number
  languageHints?: string[]
  glossaryTerms?: string[]

  onTimingEvent?: (name: string, payload: Record<string, unknown>) => void
  /** Called when text arrives. `source` is the provider's event name, such as "soniox-text". */
  onTranscriptActivity?: (activity: { detectedAt?: number; isFinal: boolean; source: string }) => void
  /** Called when the provider detects the start or end of speech. */
  onProviderSpeechState?: (state: { active: boolean; detectedAt: number }) => void
  onTurnFinalized?: () => void
  /** The first text of an on-device run, reported once. */
  onRecognizedText?: () => void

  timerApi?: Pick<typeof globalThis, 'setTimeout' | 'clearTimeout'>
  WebSocketClass?: typeof WebSocket
}

/** Passed to a run after the recording's last audio chunk. */
export interface LiveAudioEndContext {
  runId?: string
  provider?: LiveProviderId
  stopTapAt?: number
  /** How many milliseconds were recorded after the stop tap, and why. */
  tailMs?: number
  tailReason?: 'provider_speech_active' | 'no_valid_activity_sample' | 'provider_activity_recent' | 'quiet_before_stop'
  captureStopFailed?: true
}

/** Times in milliseconds since the epoch, null until they happen. Providers add fields of their own. */
export interface LiveMetrics {
  sessionId: string
  /** On-device runs call it `startedAt`. */
  sessionStartedAt?: number
  startedAt?: number
  firstAudioChunkAt: number | null
  firstPartialAt: number | null
  audioEndAt: number | null
  stopTapAt: number | null
  finalAt: number | null
  /** Why the run resolved, such as "finished" or "timeout_with_text". */
  resolveSource: string | null
  wsOpenedAt?: number | null
  /** May be filled in after the result was delivered. */
  wsClosedAt?: number | null
  /** The usage ledger's id for the run. */
  liveSessionId?: string | null
  /** On-device runs only: how long the recogniser took to start, how much audio waited for it, and how much it heard. */
  sessionStartMs?: number | null
  startupBufferedAudioMs?: number | null
  audioSeconds?: number | null
}

/** A stretch of speech between two pauses; offsets count characters, `endChar` is exclusive. */
export interface LiveSegment {
  index: number
  text: string
  startChar: number
  endChar: number
  audioStartSeconds: number | null
  audioEndSeconds: number | null
}

/** The boundary between a segment and the previous one. */
export interface LiveSegmentBoundary {
  segmentIndex: number
  charOffset: number
  previousAudioEndSeconds: number | null
  audioStartSeconds: number | null
}

/** Provider metadata about the transcript, used by cleanup and repair. */
export interface LiveMetadata {
  provider?: LiveProviderId
  turnCount?: number
  utteranceBoundaryCount?: number
  wordMetadataCount?: number
  lowConfidenceWordCount?: number
  /** AssemblyAI only, as are the gaps between words below. */
  avgConfidence?: number | null
  maxInterWordGapMs?: number
  avgInterWordGapMs?: number
  pauseCountOver350Ms?: number
  pauseCountOver500Ms?: number
  segments?: LiveSegment[]
  segmentBoundaries?: LiveSegmentBoundary[]
  /** On-device runs only. */
  paragraphCount?: number
}

export interface LiveResult {
  text: string
  /** The last language that the provider reported for recognised text. */
  languageCode: string | null
  languageConfidence?: number | null
  metrics: LiveMetrics
  liveMetadata?: LiveMetadata
  /** On-device runs only: the Smart Glossary as it was when the run started. */
  smartGlossary?: unknown[]
}

/** One recording's transcription. It settles once, and failures are reported only by rejecting the result. */
export interface LiveRun {
  readonly isSettled: boolean
  pushChunk(chunk: LivePcmChunk): void
  signalAudioEnd(context?: LiveAudioEndContext): void
  awaitResult(): Promise<LiveResult>
  cancel(): void
}

/** Starts a provider's run for one recording. */
export type LiveProviderClient = (options: LiveSessionOptions) => LiveRun
