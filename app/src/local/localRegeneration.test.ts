/*
 * Runs the whole path of transcribing a saved recording again on the device, from
 * `regenerateFromBlob` to the pasted text. The page is a stub: recogniser and text model answer on
 * the test's command, and `pasted` collects what would be inserted. Setup plugs
 * `regenerateRecordingLocally` into the shared regenerator, which is how the tests reach the local
 * code.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTestLocalModels, type TestLocalModels } from '../../testing/testLocalModels'
import { openTestPage } from '../../testing/testPages'
import { patiently } from '../../testing/testRealTime'
import { setProviderMode } from '../services/providers'
import { saveCustomGlossary, saveSmartGlossary } from '../services/settings/glossarySettings'
import { saveEnableGpt } from '../services/settings/gptSettings'
import { saveLocalSpeechLanguage } from '../services/settings/languageSettings'
import { regenerateFromBlob } from '../services/transcriptRegenerator'
import { setOnDeviceRegenerator } from '../services/transcriptRegenerator/transcribeAgain'
import { regenerateRecordingLocally } from './localRegeneration'

// Node cannot decode audio. The journeys cover the real decoder.
vi.mock('./localAudioDecode', () => ({ decodeRecordingToPcm16: async () => ({ pcm: new ArrayBuffer(2) }) }))

let models: TestLocalModels
let pasted: string[]
beforeEach(() => {
  models = createTestLocalModels()
  pasted = []
  openTestPage({
    desktopAPI: {
      ...models,
      insertText: (text: string) => pasted.push(text),
      sendTranscriptionStatus: () => {},
      onCancelRecording: () => () => {},
      onSystemPowerEvent: () => () => {},
    },
  })
  setProviderMode('local')
  // The regenerator is handed over through a setter, so it has to be registered before a test
  // calls `regenerateFromBlob`.
  setOnDeviceRegenerator(regenerateRecordingLocally)
})
afterEach(() => vi.unstubAllGlobals())

test('retries an empty answer with automatic detection and the same terms, and finishes the text in its real language', async () => {
  saveLocalSpeechLanguage('de')
  saveSmartGlossary(['Vudedir'])
  saveCustomGlossary({ euros: 'EUR' })
  const result = regenerateFromBlob(new Blob(), {})
  // Wait until the first request is out before changing the glossary. Otherwise the change could
  // land before the terms are read, and the test would not show that the retry reuses them.
  await vi.waitUntil(() => models.sent.length, patiently)
  saveSmartGlossary(['Other'])
  // An answer of only spaces counts as empty and triggers the second attempt.
  await models.hear('transcribe de', ' ')
  await models.hear('transcribe auto', 'the price of vudedir is twenty five euros')

  expect(await result).toMatchObject({ success: true })
  // The setting says German but the text is English, and the English number words still become 25.
  // The glossaries then account for "Vudedir" and "EUR", and the text gains a capital, a full stop
  // and a space at the end.
  expect(pasted).toEqual(['The price of Vudedir is 25 EUR. '])
  expect(models.localAsr.transcribeRecording.mock.calls.map(([{ glossaryTerms }]) => glossaryTerms)).toEqual([
    ['Vudedir'],
    ['Vudedir'],
  ])
})

test('rewrites even a clean text, and fails when the rewrite does', async () => {
  saveEnableGpt(true)
  const result = regenerateFromBlob(new Blob(), {})
  // The text needs no cleanup, yet a rewrite request must follow: an explicit regeneration does
  // not skip the model.
  await models.hear('transcribe auto', 'The first version works fine.')
  await models.refuse('rewrite', 'model-missing')
  expect(await result).toEqual({ success: false, error: 'local-prompt-model-missing' })
  // When the rewrite fails, the raw transcript is not pasted in its place.
  expect(pasted).toEqual([])
})

// The language is already automatic here, so an empty answer has nothing else to try. Refusals are
// not retried either.
test.each([
  ['TRANSCRIPTION_EMPTY', () => models.hear('transcribe auto', '')],
  ['local-model-missing', () => models.refuse('transcribe auto', 'The local model is not installed.')],
  ['local-asr-failed', () => models.refuse('transcribe auto', 'Local ASR worker stopped.')],
])('fails with %s after one attempt', async (error, answer) => {
  const result = regenerateFromBlob(new Blob(), {})
  await answer()
  expect(await result).toEqual({ success: false, error })
  expect(models.sent).toEqual(['transcribe auto'])
})

test('refuses to translate', async () => {
  const result = await regenerateFromBlob(new Blob(), { mode: 'translate', language: 'de' })
  expect(result).toEqual({ success: false, error: 'cloud-feature-required' })
})

test('uploads nothing when the user leaves Local mode while it starts', async () => {
  const result = regenerateFromBlob(new Blob(), {})
  // The mode changes right after the call, before its result is awaited. The work must stop with
  // the mode error and not continue with a cloud provider.
  setProviderMode('cloud')
  expect(await result).toEqual({ success: false, error: 'local-prompt-mode-changed' })
})
