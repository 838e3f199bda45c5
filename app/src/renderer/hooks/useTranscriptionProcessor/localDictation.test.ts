/*
 * Runs `processDictation` in Local mode with test models in place of the ones on the device, and
 * checks the paste, the history entry, the statuses, the timing and the usage count. `dictate`
 * builds a run whose live result is already known, and each test then answers or refuses the
 * rewrite request itself. The variables below are shared between the setup, the fake desktop API
 * and the tests, and are reset before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTestLocalModels, type TestLocalModels } from '../../../../testing/testLocalModels'
import { openTestPage } from '../../../../testing/testPages'
import { patiently } from '../../../../testing/testRealTime'
import { getLocalDictationUsage } from '../../../local/localDictationUsage'
import { setProviderMode } from '../../../services/providers'
import { saveEnableGpt, saveGptPrompt } from '../../../services/settings/gptSettings'
import * as history from '../../../services/settings/historySettings'
import { saveLocalSpeechLanguage } from '../../../services/settings/languageSettings'
import { getStorageNamespace, setStorageNamespace } from '../../../services/settings/storageNamespace'
import type { LiveResult } from '../../../shared/liveTranscription'
import type { ProcessingSnapshot } from '../../../shared/processingSnapshot'
import type { DictationRun } from './dictationRun'
import { createPasteTurns } from './pasteTurns'
import { processDictation } from './processDictation'

/**
 * Untidy enough to be sent to the text model, unlike the sentence in the first test.
 */
const UNTIDY = 'It was, like, really late.'

let models: TestLocalModels
let pasted: string[]
let statuses: string[]
let timings: Record<string, unknown>[]
let cancellation: AbortController
/**
 * Called while the run waits for its transcript, so a test can change a setting between the stop
 * and the rewrite.
 */
let whileRecognising: () => void

beforeEach(() => {
  models = createTestLocalModels()
  pasted = []
  statuses = []
  timings = []
  cancellation = new AbortController()
  whileRecognising = () => {}
  openTestPage({
    desktopAPI: {
      ...models,
      insertTextAndWait: async (text: string) => pasted.push(text) > 0,
      logLiveTiming: (_name: string, figures: Record<string, unknown>) => timings.push(figures),
      audio: { saveAudio: async () => ({ success: true }) },
    },
  })
  // A fresh namespace gives each test an empty history and usage count.
  setStorageNamespace(crypto.randomUUID())
  setProviderMode('local')
  saveLocalSpeechLanguage('en')
  saveEnableGpt(true)
})
afterEach(() => vi.unstubAllGlobals())

/** The run has no cloud services, so a fallback to one would fail the test. */
function dictate(text: string, snapshot: ProcessingSnapshot = {}) {
  const run: Partial<DictationRun> = {
    recording: {
      runId: 'a',
      mode: 'transcription',
      liveProvider: 'local',
      serviceMode: 'local',
      storageNamespace: getStorageNamespace(),
      snapshot,
      audioBlob: new Blob(['sound']),
    } as DictationRun['recording'],
    entryTimestamp: Date.now(),
    signal: cancellation.signal,
    pasteTurn: createPasteTurns().take(),
    pasteLimit: { allowsPaste: () => true, end: () => {} },
    history,
    awaitLiveTranscriptionResult: async () => {
      whileRecognising()
      return { text, metrics: { audioSeconds: 2 } } as LiveResult
    },
    logAnalyticsEvent: () => {},
    endTranscribing: () => {},
    // Keeps the status name and drops the further details of a report.
    sendStatus: (...[status]) => void statuses.push(status),
  }
  return processDictation(run as DictationRun)
}

/**
 * Each test makes one dictation in its own namespace, so the first entry is the one under test.
 */
const entry = () => history.getTranscriptionHistory()[0]

test('a clean dictation skips the text model and is counted', async () => {
  await dictate('Thanks, that works for me')
  expect(pasted).toEqual(['Thanks, that works for me. '])
  expect(models.sent).toEqual([])
  // Five words come from the text, and the two seconds from `audioSeconds` in the live result.
  expect(getLocalDictationUsage()).toMatchObject({ words: 5, seconds: 2 })
})

test('the text is rewritten with the prompt that was active at the stop', async () => {
  saveGptPrompt('Be brief.')
  // The prompt changes before the transcript arrives. The model must still get "Be brief.", which
  // shows that the prompt is read at the start of processing and not at the rewrite.
  whileRecognising = () => saveGptPrompt('Changed.')
  const dictation = dictate(UNTIDY)
  // The model replies only when the test tells it to, so awaiting the dictation before this line
  // would never end.
  await models.answer('rewrite', { text: 'It was late.', timing: { totalMs: 7 } })
  await dictation
  expect(models.localLlm.applyPrompt.mock.calls).toMatchObject([[{ text: UNTIDY, prompt: 'Be brief.', runId: 'a' }]])
  expect(pasted).toEqual(['It was late. '])
  expect(statuses).toEqual(['transcribing', 'prompt-applying', 'completed'])
  expect(entry()).toMatchObject({ text: 'It was late.', status: 'completed', processedOn: 'device' })
  // The match also checks the array's length, so exactly one timing report may be logged.
  expect(timings).toMatchObject([{ transformKind: 'local-prompt', llmTotalMs: 7, firstWordPreserved: true }])
})

// The first two failures concern only the rewrite, so the spoken text is pasted as it is. The last
// two end the run without a paste. In all four the entry keeps the spoken text, so nothing
// dictated is lost.
test.each([
  ['model-missing', 'local-pasted-without-rewrite', [`${UNTIDY} `], 'completed'],
  ['local-prompt-truncated', 'local-pasted-rewrite-failed', [`${UNTIDY} `], 'completed'],
  ['cancelled', 'local-prompt-failed', [], 'cancelled'],
  ['local-prompt-mode-changed', 'local-prompt-failed', [], 'failed'],
])('a rewrite that fails with "%s" reports %s and keeps the text', async (message, notice, paste, status) => {
  const dictation = dictate(UNTIDY)
  await models.refuse('rewrite', message)
  await dictation
  expect(statuses).toContain(notice)
  expect(pasted).toEqual(paste)
  expect(entry()).toMatchObject({ text: UNTIDY, status })
})

// Here the run's own signal is aborted, whereas the "cancelled" case above has the model refuse by
// itself. That case reports a notice; this one must add no status after "prompt-applying".
test('a cancel during the rewrite stops the model and ends silently', async () => {
  const dictation = dictate(UNTIDY)
  // The abort must come after the request has gone out, or there would be no rewrite to stop.
  await vi.waitUntil(() => models.sent.length, patiently)
  cancellation.abort()
  await models.refuse('rewrite', 'This operation was aborted')
  await dictation
  expect(models.localLlm.cancelPrompt).toHaveBeenCalledOnce()
  expect(pasted).toEqual([])
  expect(statuses).toEqual(['transcribing', 'prompt-applying'])
  // A cancelled dictation does not count towards the usage.
  expect(getLocalDictationUsage().words).toBe(0)
})

// The limit is one second of detected voice: at 1000 ms an empty transcript means that speech was
// not understood, at 999 ms that there was none. Both end with "completed".
test.each([
  [1000, 'local-speech-unrecognized'],
  [999, 'no-speech'],
])('no text after %i ms of voice is %s', async (audio_speech_ms, status) => {
  await dictate('', { audio_speech_ms })
  expect(statuses).toEqual(['transcribing', status, 'completed'])
})
