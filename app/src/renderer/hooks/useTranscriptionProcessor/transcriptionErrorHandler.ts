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
  /** For the main window. */
  hint: string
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

  const { hint, status, errorCode } = describeFailure(failure, checkpoint.timestamp, isPrompt)
  run.show({ isTranscribing: false, shortcutInfo: hint })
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
  if (code === 'API_KEY_MISSING') {
    return { hint: 'API key required. Please check settings.', status: ['regenerate-needed', { timestamp }] }
  }
  if (code === API_KEY_REJECTED) {
    return { hint: 'API key rejected. Please check settings.', status: ['api-key-rejected'], errorCode: code }
  }
  if (message === 'CLOUD_TRANSCRIPTION_FAILED') return describeCloudFailure(failure, timestamp)
  if (code.startsWith('local-prompt-')) return describeLocalPromptFailure(code)
  if (code === 'local-model-missing') {
    return {
      hint: 'Download the speech model in Settings → Models to dictate offline.',
      status: ['local-speech-model-missing'],
      errorCode: code,
    }
  }
  if (code === MICROPHONE_FAILED_CODE) {
    return { hint: '⚠ The microphone failed.', status: ['mic-error'], errorCode: code }
  }
  return {
    hint: isPrompt ? '⚠ Prompt processing failed.' : '⚠ Transcription failed.',
    status: isPrompt ? ['prompt-error'] : ['regenerate-needed', { timestamp }],
    errorCode: code || 'transcription-failed',
  }
}

function describeCloudFailure(failure: ErrorFields, timestamp: number): Notice {
  const status: TranscriptionStatusReport = ['regenerate-needed', { timestamp }]
  const cause = readError(failure.cause)
  const detail = [cause.message, failure.details].find((text) => typeof text === 'string') as string | undefined
  const code = failure.code || cause.code
  const isOverloaded =
    code === 'resource-exhausted' || cause.status === 429 || /resource exhausted|too many requests/i.test(detail ?? '')
  if (!isOverloaded) {
    const hint = detail || 'Cloud transcription unavailable. Please try again later.'
    const errorCode = code || 'cloud-transcription-failed'
    return { hint, status: isSessionOver(failure.cause) ? ['signed-out'] : status, errorCode }
  }
  const seconds = Number((failure.cause as { retryAfter?: number } | undefined)?.retryAfter)
  const hint = `Cloud перегружен. Повторите через ${seconds > 0 ? `${seconds} сек.` : 'пару секунд.'}`
  return { hint, status, errorCode: 'resource-exhausted' }
}

function describeLocalPromptFailure(code: string): Notice {
  if (code === 'local-prompt-model-missing') {
    return {
      hint: 'Download or select a text model in Settings → Models. The transcript is saved in History.',
      status: ['local-text-model-missing'],
    }
  }
  const isTooLong = code === 'local-prompt-truncated' || code.includes('too-long')
  return {
    hint: isTooLong
      ? 'The local prompt or result is too long. Shorten the prompt or dictation. The transcript is saved in History.'
      : 'The local prompt could not finish. The transcript is saved in History. No cloud fallback was used.',
    status: ['local-prompt-failed'],
  }
}
