/** Detects and reports recordings without speech. */
import type { DictationRun } from './dictationRun'
import { batchSource, logRecordingEnd } from './recordingAnalytics'

/** A smaller clip contains no audio. */
const SMALLEST_CLIP_BYTES = 1024

/** The speech check takes time, so it runs only in own-key mode, where the user pays for the request. */
export async function inspectClip({ recording, analyzeAudioContent }: DictationRun) {
  const { audioBlob, liveProvider, serviceMode } = recording
  if (liveProvider || !audioBlob) return { durationSeconds: 0 }
  if (audioBlob.size < SMALLEST_CLIP_BYTES) return { durationSeconds: 0, skipReason: 'audio-too-small' }
  if (serviceMode !== 'bring-your-key') return { durationSeconds: 0 }
  const { hasSpeech, durationSeconds } = await analyzeAudioContent(audioBlob)
  return { durationSeconds, skipReason: hasSpeech ? undefined : 'no-speech' }
}

export function reportNoSpeech(run: DictationRun, errorCode: string, durationSeconds: number): void {
  run.endTranscribing()
  run.sendStatus('no-speech')
  run.sendStatus('completed')
  logRecordingEnd(run, 'recording_failed', {
    audio_seconds: Math.round(durationSeconds),
    error_code: errorCode,
    source: batchSource(run),
  })
}
