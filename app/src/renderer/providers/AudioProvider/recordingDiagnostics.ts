/*
 * Turns a recording's times and signal figures into bounded, rounded values that fit the
 * processing snapshot.
 */
import type { ProcessingSnapshot } from '../../../shared/processingSnapshot'
import type { TriggerSource } from '../../../shared/recordingState'
import type { RecorderSignalStats } from '../../audio/audioRecorder'

const LONGEST_SOURCE = 64
const LONGEST_RECORDING_MS = 3_600_000
/** A recording with less speech than this counts as silent. */
const SHORTEST_SPEECH_MS = 300

/**
 * Both times have to come from the same clock, with the stop not before the start, because the
 * duration is limited only from above.
 */
interface RecordingEnd {
  startedAt: number
  stoppedAt: number
  stopSource?: TriggerSource
  signal: RecorderSignalStats
}

/** The recording's properties for analytics. */
export function buildRecordingDiagnostics({ startedAt, stoppedAt, stopSource, signal }: RecordingEnd) {
  const durationMs = Math.round(stoppedAt - startedAt)
  // Rounding comes before the silence check, so 299.6 ms becomes 300 and does not count as silent.
  const speechMs = Math.max(0, Math.round(signal.speechMs))
  return {
    stop_source: stopSource?.slice(0, LONGEST_SOURCE) || 'unknown',
    recording_duration_ms: Math.min(durationMs, LONGEST_RECORDING_MS),
    audio_peak_level: Math.round(Math.min(Math.max(signal.peak, 0), 255)),
    audio_speech_ms: speechMs,
    silent_hint: speechMs < SHORTEST_SPEECH_MS,
  } satisfies ProcessingSnapshot
}
