/** Reports a failed dictation to the user. Its audio stays in the history and can be transcribed again. */
import { isSessionOver } from '../../../services/account/sessionErrors'
import { API_KEY_REJECTED } from '../../../services/apiKeyHealth'
import { type ErrorFields, errorReason, readError } from '../../../shared/errors'
import type { TranscriptionStatusReport } from '../../../shared/transcriptionStatus'
import type { DictationRun } from './dictationRun'
import type { HistoryCheckpoint } from './historyCheckpoint'
import { batchSource } from './recordingAnalytics'
import { MICROPHONE_FAILED_CODE } from './transcribeRecording'

interface Notice {
  /** For the floating microphone. */
  status: TranscriptionStatusReport
  /** For analytics. Failures without one are not logged there. */
  errorCode?: string
}

export async function handleTranscriptionError(
  run: DictationRun,
  error: unknown,
  { checkpoint, durationSeconds }: { checkpoint: HistoryCheckpoint; durationSeconds: number },
): Promise<void> {
  console.error('Error during transcription or text processing:', error)
  const failure = readError(error)
  const isPrompt = run.recording.mode === 'prompt'
  await checkpoint.fail(isPrompt ? errorReason(error) : failure.message || 'UNKNOWN_ERROR')

  const { status, errorCode } = describeFailure(failure, checkpoint.timestamp, isPrompt)
  run.endTranscribing()
  run.sendStatus(...(checkpoint.isDiskFull() ? (['disk-full-retry'] as const) : status))
  if (failure.code === 'API_KEY_MISSING') run.showApiKeyDialog()
  if (!errorCode) return
  run.logAnalyticsEvent('recording_failed', {
    recording_mode: run.recording.mode,
    audio_seconds: Math.round(durationSeconds),
    error_code: errorCode,
    source: batchSource(run),
  })
}

function describeFailure(failure: ErrorFields, timestamp: number, isPrompt: boolean): Notice {
  const { message, code = '' } = failure
  if (code === 'API_KEY_MISSING') return { status: ['regenerate-needed', { timestamp }] }
  if (code === API_KEY_REJECTED) return { status: ['api-key-rejected'], errorCode: code }
  if (message === 'CLOUD_TRANSCRIPTION_FAILED') return describeCloudFailure(failure, timestamp)
  if (code === 'local-prompt-model-missing') return { status: ['local-text-model-missing'] }
  if (code.startsWith('local-prompt-')) return { status: ['local-prompt-failed'] }
  if (code === 'local-model-missing') return { status: ['local-speech-model-missing'], errorCode: code }
  if (code === MICROPHONE_FAILED_CODE) return { status: ['mic-error'], errorCode: code }
  return {
    status: isPrompt ? ['prompt-error'] : ['regenerate-needed', { timestamp }],
    errorCode: code || 'transcription-failed',
  }
}

function describeCloudFailure(failure: ErrorFields, timestamp: number): Notice {
  const cause = readError(failure.cause)
  const detail = [cause.message, failure.details].find((text) => typeof text === 'string') as string | undefined
  const code = failure.code || cause.code
  const isOverloaded =
    code === 'resource-exhausted' || cause.status === 429 || /resource exhausted|too many requests/i.test(detail ?? '')
  return {
    status: isSessionOver(failure.cause) ? ['signed-out'] : ['regenerate-needed', { timestamp }],
    errorCode: isOverloaded ? 'resource-exhausted' : code || 'cloud-transcription-failed',
  }
}
