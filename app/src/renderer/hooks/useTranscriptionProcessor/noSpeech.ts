/** Recordings in which nothing was said. */
import type { DictationRun } from './dictationRun'
import { batchSource, logRecordingEnd } from './recordingAnalytics'

/** A smaller clip holds no sound. */
const SMALLEST_CLIP_BYTES = 1024

/** Only what goes to the user's own account at a speech service is worth the time of a check. */
export async function inspectClip({ recording, analyzeAudioContent }: DictationRun) {
  const { audioBlob, liveProvider, serviceMode } = recording
  if (liveProvider || !audioBlob) return { durationSeconds: 0 }
  if (audioBlob.size < SMALLEST_CLIP_BYTES) return { durationSeconds: 0, flaw: 'audio-too-small' }
  if (serviceMode !== 'bring-your-key') return { durationSeconds: 0 }
  const { hasSpeech, durationSeconds } = await analyzeAudioContent(audioBlob)
  return { durationSeconds, flaw: hasSpeech ? undefined : 'no-speech' }
}

export function reportNoSpeech(run: DictationRun, errorCode: string, durationSeconds: number): void {
  run.show({ isTranscribing: false, shortcutInfo: 'No speech detected.' })
  run.sendStatus('no-speech')
  run.sendStatus('completed')
  logRecordingEnd(run, 'recording_failed', {
    audio_seconds: Math.round(durationSeconds),
    error_code: errorCode,
    source: batchSource(run),
  })
}
