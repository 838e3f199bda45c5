import type { ProviderMode } from './providerMode'
import type { TriggerSource } from './recordingState'

/**
 * The facts of one stopped recording, written at its stop and read when its text is made.
 * Every field but `liveRunId` goes into the analytics events of the dictation, under these names.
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
