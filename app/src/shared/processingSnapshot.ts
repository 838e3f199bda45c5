import type { ProviderMode } from './providerMode'
import type { TriggerSource } from './recordingState'

/**
 * Data about a stopped recording, written when it stops and read when it is transcribed. Every field but `liveRunId`
 * goes into the dictation's analytics events under these names.
 */
export interface ProcessingSnapshot {
  liveRunId?: string
  /** The voice question of Ask in Local mode that the recording belongs to. */
  localActionId?: string | null
  /** The service mode at the recording's start. */
  recordingProviderMode?: ProviderMode
  stop_source?: TriggerSource
  recording_duration_ms?: number
  /** From 0 to 255. */
  audio_peak_level?: number
  /** Milliseconds of detected voice; below 300 the recording counts as silent. */
  audio_speech_ms?: number
  silent_hint?: boolean
}
