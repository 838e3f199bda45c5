/** Reports a failed dictation to the user. Its audio stays in the history and can be transcribed again. */
import { askErrorCode, questionReport } from '../../../services/ask/askErrors'
import { reportContextStatus } from '../../../services/ask/askSession'
import { failureKind, failureReason } from '../../../services/failureKind'
import { failureReport } from '../../../services/failureReport'
import { errorCode } from '../../../shared/errors'
import type { TranscriptionStatusReport } from '../../../shared/transcriptionStatus'
import type { DictationRun } from './dictationRun'
import type { HistoryCheckpoint } from './historyCheckpoint'
import { batchSource } from './recordingAnalytics'
import { MICROPHONE_FAILED_CODE } from './transcribeRecording'

/**
 * The checkpoint is failed and awaited first, so that the disk state is read and a retry is
 * offered only after that step has finished.
 */
export async function handleTranscriptionError(
  run: DictationRun,
  error: unknown,
  { checkpoint, durationSeconds }: { checkpoint: HistoryCheckpoint; durationSeconds: number },
): Promise<void> {
  console.error('Error during transcription or text processing:', error)
  const kind = failureKind(error)
  await checkpoint.fail(failureReason(error))

  run.endTranscribing()
  // A full disk outranks each other status, even a microphone failure, though a missing key still
  // opens its dialog below.
  run.sendStatus(...(checkpoint.isDiskFull() ? (['disk-full-retry'] as const) : statusFor(error, run, checkpoint)))
  if (run.recording.mode === 'prompt') reportContextStatus({ phase: 'error', code: askErrorCode(error) })
  if (kind === 'keyMissing') run.showApiKeyDialog()

  // Rate limits share one analytics code: an error with code busy and status 429 is counted as
  // resource-exhausted.
  const code = kind === 'rateLimited' ? 'resource-exhausted' : errorCode(error)
  // A missing key or text model is not worth counting.
  if (kind === 'keyMissing' || code?.startsWith('local-prompt-')) return
  // Without a code, Cloud mode logs cloud-transcription-failed and the other modes
  // transcription-failed. The duration is rounded to whole seconds, so 2.6 becomes 3.
  run.logAnalyticsEvent('recording_failed', {
    recording_mode: run.recording.mode,
    audio_seconds: Math.round(durationSeconds),
    error_code: code ?? `${run.recording.serviceMode === 'cloud' ? 'cloud-' : ''}transcription-failed`,
    source: batchSource(run),
  })
}

function statusFor(
  error: unknown,
  { recording }: DictationRun,
  { timestamp }: HistoryCheckpoint,
): TranscriptionStatusReport {
  // Comes before the mode check, so a lost microphone is reported alike for questions and
  // dictations; nothing was captured that could be regenerated.
  if (errorCode(error) === MICROPHONE_FAILED_CODE) return ['mic-error']
  return recording.mode === 'prompt' ? questionReport(error) : failureReport(error, timestamp)
}
