/*
 * Feeds one error at a time to the failure handler and checks what comes out: the status for the
 * user, the analytics code and whether the key dialog opens. The run and the checkpoint are small
 * stubs that are cast to their full types.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../../testing/testPages'
import { createError, errorWith } from '../../../shared/errors'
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

// A row without a third value expects no analytics event: with no call, the optional chaining in
// the assertion yields undefined, which equals the missing code.
it.each<[error: object, status: unknown[], errorCode?: string]>([
  [
    errorWith('CLOUD_TRANSCRIPTION_FAILED', { code: 'busy', cause: { status: 429, name: 'CloudRunError' } }),
    ['regenerate-needed', { kind: 'rateLimited', timestamp: 7 }],
    'resource-exhausted',
  ],
  [
    errorWith('CLOUD_TRANSCRIPTION_FAILED', { code: 'audio-missing', cause: { code: 'audio-missing' } }),
    ['regenerate-needed', { kind: 'other', timestamp: 7 }],
    'audio-missing',
  ],
  [
    new DOMException('Timed out', 'TimeoutError'),
    ['regenerate-needed', { kind: 'timedOut', timestamp: 7 }],
    'cloud-transcription-failed',
  ],
  [createError('API_KEY_MISSING'), ['regenerate-needed', { kind: 'keyMissing', timestamp: 7 }]],
  [createError('microphone-failed'), ['mic-error'], 'microphone-failed'],
  [createError('local-prompt-too-long'), ['local-prompt-failed']],
])('reports %o', async (error, status, errorCode) => {
  // Cloud mode explains the expected code of the timeout row: that error supplies no code of its
  // own, so the handler builds cloud-transcription-failed.
  const run = {
    recording: { serviceMode: 'cloud', mode: 'transcription' },
    endTranscribing: vi.fn(),
    sendStatus: vi.fn(),
    showApiKeyDialog: vi.fn(),
    logAnalyticsEvent: vi.fn(),
  }
  // The timestamp 7 must reappear in each regenerate-needed report.
  const checkpoint = { timestamp: 7, fail: vi.fn(), isDiskFull: () => false }
  await handleTranscriptionError(run as unknown as DictationRun, error, {
    checkpoint: checkpoint as unknown as HistoryCheckpoint,
    durationSeconds: 0,
  })
  expect(run.endTranscribing).toHaveBeenCalledOnce()
  expect(run.sendStatus.mock.calls).toEqual([status])
  expect(run.logAnalyticsEvent.mock.calls[0]?.[1].error_code).toBe(errorCode)
  expect(run.showApiKeyDialog).toHaveBeenCalledTimes((error as Error).message === 'API_KEY_MISSING' ? 1 : 0)
})
