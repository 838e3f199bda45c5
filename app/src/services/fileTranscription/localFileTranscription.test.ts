/*
 * Runs on-device file jobs against a mocked decoder and recogniser, with the splitting and text
 * finishing left real. Each run writes its texts into the job it is given. A second run on the
 * same job therefore shows what the first one left to do.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { sound } from '../../../testing/testAudio'
import { openTestPage } from '../../../testing/testPages'
import { saveCustomGlossary, saveSmartGlossary } from '../settings/glossarySettings'
import { saveLocalSpeechLanguage } from '../settings/languageSettings'
import { finishLocalFileChunk, prepareLocalFileJob, runLocalFileJob } from './localFileTranscription'

vi.mock('../audio/decodeToMono', async (original) => ({
  ...(await original<object>()),
  // The samples do not depend on the file, so an empty one will do, and they are long enough for
  // two parts.
  decodeToMono: async () => ({ samples: sound(200, 0.4, 50), durationSeconds: 251 }),
}))

const transcribeRecording = vi.fn()
const prepare = () => prepareLocalFileJob(new File([], 'talk.mp3'))

beforeEach(() => {
  transcribeRecording.mockReset()
  openTestPage({ desktopAPI: { localAsr: { transcribeRecording } } })
})
afterEach(() => vi.unstubAllGlobals())

// Only a last part that ends in a letter or digit gets a full stop, so the closing quote stays
// last. Verbatim keeps "uh" but still takes the glossary's EUR.
it.each([
  ['and so we went on', {}, 'And so we went on'],
  ['we have 12', { isLastChunk: true }, 'We have 12.'],
  ['is it "so"', { isLastChunk: true }, 'Is it "so"'],
  ['uh we uh pay\u00a0 ten euros', { isLastChunk: true }, 'We pay ten EUR.'],
  ['uh we uh pay ten euros', { verbatim: true }, 'Uh we uh pay ten EUR'],
  [' ', { isLastChunk: true }, ''],
])('finishes %j with %j', (text, options, finished) => {
  saveCustomGlossary({ euros: 'EUR' })
  expect(finishLocalFileChunk({ text }, options)).toBe(finished)
})

it('tries an empty part once more with automatic detection, and goes on if that fails', async () => {
  saveLocalSpeechLanguage('de')
  saveSmartGlossary(['Vudedir'])
  transcribeRecording
    .mockResolvedValueOnce({ text: ' ' })
    .mockRejectedValueOnce(new Error('Busy'))
    .mockResolvedValueOnce({ text: '' })
    .mockResolvedValueOnce({ text: 'the end' })
  expect(await runLocalFileJob(await prepare())).toBe('The end.')
  // 16-bit mono at 16 kHz takes 32,000 bytes a second, so this gives seconds.
  const sent = transcribeRecording.mock.calls.map(([part]) => [
    part.pcm.byteLength / 32_000,
    part.language,
    part.glossaryTerms,
  ])
  expect(sent).toEqual([
    [200.14, 'de', ['Vudedir']],
    [200.14, 'auto', ['Vudedir']],
    [50.26, 'de', ['Vudedir']],
    [50.26, 'auto', ['Vudedir']],
  ])
})

it('drops the answer of a part that was stopped, and sends only that part again', async () => {
  const job = await prepare()
  const controller = new AbortController()
  transcribeRecording.mockResolvedValue({ text: 'one' })
  // This abort comes after the check at the top of the loop: the second part is still sent, and
  // the check on its answer ends the run.
  const onChunkStart = (index: number) => index === 1 && controller.abort()
  await expect(runLocalFileJob(job, { signal: controller.signal, onChunkStart })).rejects.toThrow('cancelled')
  expect(job.texts).toEqual(['One', null])

  transcribeRecording.mockResolvedValue({ text: 'two' })
  expect(await runLocalFileJob(job)).toBe('One Two.')
})

it.each([
  ['Error: The model is Not Installed', 'local-model-missing'],
  ['The worker exited', 'local-asr-failed'],
])('reports %j as %s', async (message, code) => {
  transcribeRecording.mockRejectedValue(new Error(message))
  await expect(runLocalFileJob(await prepare())).rejects.toMatchObject({ code })
})
