import type { DictationRun } from './dictationRun'

/** Logs how a dictation ended, with the recording's diagnostics. */
export function logRecordingEnd(
  { recording, logAnalyticsEvent }: DictationRun,
  event: 'recording_completed' | 'recording_failed',
  properties: Record<string, unknown>,
): void {
  const { liveRunId: _, ...facts } = recording.snapshot
  logAnalyticsEvent(event, { recording_mode: recording.mode, ...properties, ...facts })
}

/** The analytics `source` of a batch transcription. */
export const batchSource = ({ recording }: DictationRun) => (recording.serviceMode === 'cloud' ? 'cloud' : 'desktop')
