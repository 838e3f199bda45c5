import type { DictationRun } from './dictationRun'

/** Tells how a dictation ended, with the facts of its recording. */
export function logRecordingEnd(
  { recording, logAnalyticsEvent }: DictationRun,
  event: 'recording_completed' | 'recording_failed',
  properties: Record<string, unknown>,
): void {
  const { liveRunId: _, ...facts } = recording.snapshot
  logAnalyticsEvent(event, { recording_mode: recording.mode, ...properties, ...facts })
}

/** Where a clip that no live run heard is transcribed. */
export const batchSource = ({ recording }: DictationRun) => (recording.serviceMode === 'cloud' ? 'cloud' : 'desktop')
