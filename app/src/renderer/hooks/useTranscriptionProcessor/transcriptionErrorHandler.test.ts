import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../../testing/testPages'
import { createError } from '../../../shared/errors'
import type { DictationRun } from './dictationRun'
import type { HistoryCheckpoint } from './historyCheckpoint'
import { handleTranscriptionError } from './transcriptionErrorHandler'

beforeEach(() => {
  openTestPage()
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const cloudFailure = (cause: object) => ({ message: 'CLOUD_TRANSCRIPTION_FAILED', cause })

it.each<[error: object, status: unknown[], errorCode?: string]>([
  [cloudFailure({ status: 429, retryAfter: 7 }), ['regenerate-needed', { timestamp: 7 }], 'resource-exhausted'],
  [
    cloudFailure({ message: 'Too many requests', retryAfter: 0 }),
    ['regenerate-needed', { timestamp: 7 }],
    'resource-exhausted',
  ],
  [
    cloudFailure({ message: 'No audio', code: 'audio-missing' }),
    ['regenerate-needed', { timestamp: 7 }],
    'audio-missing',
  ],
  [
    cloudFailure({ message: 'Auth session missing!', code: 'AUTH_SESSION_MISSING' }),
    ['signed-out'],
    'AUTH_SESSION_MISSING',
  ],
  [
    cloudFailure({ message: 'Failed to fetch', code: 'AUTH_SESSION_MISSING' }),
    ['regenerate-needed', { timestamp: 7 }],
    'AUTH_SESSION_MISSING',
  ],
  [new DOMException('Timed out', 'TimeoutError'), ['regenerate-needed', { timestamp: 7 }], 'transcription-failed'],
  [createError('API_KEY_MISSING'), ['regenerate-needed', { timestamp: 7 }]],
  [createError('API_KEY_REJECTED'), ['api-key-rejected'], 'API_KEY_REJECTED'],
  [{ message: 'Too long', code: 'local-prompt-too-long' }, ['local-prompt-failed']],
  [{ message: 'Failed to fetch' }, ['regenerate-needed', { timestamp: 7 }], 'transcription-failed'],
])('reports %o', async (error, status, errorCode) => {
  const run = {
    recording: { serviceMode: 'cloud', mode: 'transcription' },
    endTranscribing: vi.fn(),
    sendStatus: vi.fn(),
    showApiKeyDialog: vi.fn(),
    logAnalyticsEvent: vi.fn(),
  }
  const checkpoint = { timestamp: 7, fail: vi.fn(), isDiskFull: () => false }
  await handleTranscriptionError(run as unknown as DictationRun, error, {
    checkpoint: checkpoint as unknown as HistoryCheckpoint,
    durationSeconds: 0,
  })
  expect(checkpoint.fail).toHaveBeenCalledWith((error as Error).message)
  expect(run.endTranscribing).toHaveBeenCalledOnce()
  expect(run.sendStatus.mock.calls).toEqual([status])
  expect(run.logAnalyticsEvent.mock.calls[0]?.[1].error_code).toBe(errorCode)
  expect(run.showApiKeyDialog).toHaveBeenCalledTimes((error as Error).message === 'API_KEY_MISSING' ? 1 : 0)
})
