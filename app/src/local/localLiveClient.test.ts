/*
 * Drives live local sessions through the shared live-transcription front, with a fake set of
 * desktop models in place of the recogniser. A test starts runs with `record`, feeds them audio,
 * and decides itself when the fake answers, refuses or emits an event. `models.sent` logs the
 * requests in order, so most tests check what was sent and when, as well as the final text. Setup
 * makes a new fake each time and registers the client under test as the `local` provider.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createTestLocalModels, type TestLocalModels } from '../../testing/testLocalModels'
import { openTestPage } from '../../testing/testPages'
import * as front from '../services/live/liveTranscriptionClient'
import { setProviderMode } from '../services/providers'
import { saveSmartGlossary } from '../services/settings/glossarySettings'
import { saveEnableGpt } from '../services/settings/gptSettings'
import { saveLocalSpeechLanguage } from '../services/settings/languageSettings'
import type { LiveSessionOptions } from '../shared/liveTranscription'
import { localLiveClient } from './localLiveClient'
import { MAX_STARTUP_SAMPLES } from './localRun'

let models: TestLocalModels
beforeEach(() => {
  models = createTestLocalModels()
  openTestPage({ desktopAPI: models })
  setProviderMode('local')
  saveLocalSpeechLanguage('en')
  front.liveProviders.local = localLiveClient
})
afterEach(() => {
  // Cancel while the stubbed globals are still in place, because cancelling a run can send a
  // request to the desktop API.
  front.cancelLiveTranscriptionSession()
  vi.unstubAllGlobals()
})

/**
 * Each handle is bound to its own `runId`, so a test can interleave calls to two runs and address
 * one that is no longer the latest.
 */
function record(runId: string, options: LiveSessionOptions = {}) {
  front.startLiveTranscriptionSession('local', { runId, ...options })
  return {
    push: (bytes: number) => front.pushLiveTranscriptionPcmChunk(new ArrayBuffer(bytes), runId),
    stop: () => front.markLiveTranscriptionStopped(runId),
    end: () => front.signalLiveTranscriptionAudioEnd({ runId }),
    cancel: () => front.cancelLiveTranscriptionSession({ runId }),
    result: () => front.awaitLiveTranscriptionResult({ runId }),
  }
}

test('holds the audio and the end until the recogniser is ready', async () => {
  // The listener throws on each call. The run must still finish, and the second event must still
  // be reported after the first one threw.
  const onTimingEvent = vi.fn((_name: string) => {
    throw new Error('A broken listener')
  })
  const a = record('a', { onTimingEvent })
  a.push(2)
  const result = a.result()
  a.push(6)
  a.end()
  // Audio pushed after the end is dropped: no `audio a 8` shows up in the requests below.
  a.push(8)
  expect(models.sent).toEqual(['start a'])

  await models.answer('start a', { coldStart: true })
  // The two chunks held back go out one by one in their original order, and the end follows them
  // only after that.
  expect(models.sent).toEqual(['start a', 'audio a 2', 'audio a 6', 'end a'])
  await models.hear('end a', 'Hello.')
  // The held audio is 2 + 6 = 8 bytes, or 4 samples of 16 bits. At 16 samples per millisecond that
  // is 0.25 ms.
  expect(await result).toMatchObject({
    text: 'Hello.',
    metrics: { sessionId: 'a', startupBufferedAudioMs: 0.25, modelColdStart: true, audioSeconds: 2 },
  })
  expect(onTimingEvent.mock.calls.map(([name]) => name)).toEqual(['LOCAL_SESSION_STARTED', 'LOCAL_FINAL'])
  // A finished run must remove its event listeners, or they would pile up over a series of
  // recordings.
  expect(models.listeners.partial.size + models.listeners.error.size).toBe(0)
})

test.each([
  ['transcription', 'I paid 25 euros to ann@shop.com.', 1],
  ['prompt', 'I paid twenty five euros to ann at shop dot com.', 0],
] as const)('a %s gives "%s"', async (recordingMode, text, warmUps) => {
  // Prompts are on so that there is an instruction to preload. Without one, `preloadLocalPrompt`
  // sends nothing and the warm-up count would prove nothing.
  saveEnableGpt(true)
  const a = record('a', { recordingMode })
  a.end()
  await models.answer('start a')
  // The tokens carry their own leading spaces, and the result is built from them: the word
  // "unused" given as the text must not appear. Only a transcription gets "twenty five" written as
  // 25 and the spoken address joined up. A prompt keeps the words as they were said.
  const tokens = ['I paid', ' twenty five', ' euros to ann at shop dot com.']
  await models.hear('end a', 'unused', { tokens, timestamps: [0, 0.25, 0.5] })
  expect((await a.result()).text).toBe(text)
  expect(models.localLlm.preload).toHaveBeenCalledTimes(warmUps)
})

test("reports the first text once, and ignores another session's events", () => {
  const onRecognizedText = vi.fn()
  const speaking: boolean[] = []
  record('a', { onRecognizedText, onProviderSpeechState: ({ active }) => speaking.push(active) })
  models.emit('partial', { sessionId: 'b', text: 'Other' })
  models.emit('error', { sessionId: 'b', message: 'Other' })
  // An empty partial does not count as the first text, so the callback has to wait for "Hi".
  models.emit('partial', { sessionId: 'a', text: '' })
  expect(onRecognizedText).not.toHaveBeenCalled()
  for (const text of ['Hi', 'Hi there', 'Hi here']) models.emit('partial', { sessionId: 'a', text })
  expect(onRecognizedText).toHaveBeenCalledOnce()
  // The states line up with the four partials of run a: the empty one is inactive, "Hi" and "Hi
  // there" are active, and "Hi here", which is shorter than the text before it, is inactive.
  expect(speaking).toEqual([false, true, true, false])
})

describe('two recordings in a row', () => {
  test('a stopped one finishes, with its tail, while the next one is spoken', async () => {
    const a = record('a')
    await models.answer('start a')
    // Stopping is what lets run a survive the start of run b. Without it, the new run would cancel
    // the old one, as the next test shows.
    a.stop()
    const b = record('b')
    await models.answer('start b')
    // This chunk arrives after b has started and must still reach a, so audio is routed by run id
    // and not to the newest run.
    a.push(2)
    b.push(4)
    a.end()
    await models.hear('end a', 'First.')
    expect((await a.result()).text).toBe('First.')
    b.end()
    await models.hear('end b', 'Second.')
    expect((await b.result()).text).toBe('Second.')
    expect(models.sent).toEqual(['start a', 'start b', 'audio a 2', 'audio b 4', 'end a', 'end b'])
  })

  test('one that was never stopped is cancelled, and its late start sends nothing', async () => {
    const a = record('a')
    a.push(2)
    record('b')
    // The answer to a's start comes after its cancellation. The 2 bytes held for it must then be
    // thrown away, not sent.
    await models.answer('start a')
    expect(models.sent).toEqual(['start a', 'cancel a', 'start b'])
  })

  test('after a change of the glossary, each one keeps the terms of its start', async () => {
    saveSmartGlossary(['Vudedir'])
    const a = record('a')
    await models.answer('start a')
    saveSmartGlossary(['Vudedir', 'Anna'])
    a.end()
    // Run a is ended and stopped before b starts, so that it stays alive to receive its answer
    // below.
    a.stop()
    record('b')
    // Run b was saved as Vudedir, Anna but is sent as Anna, Vudedir, so the order of the saved
    // list is not kept.
    expect(models.localAsr.startSession.mock.calls.flat()).toEqual([
      { sessionId: 'a', language: 'en', glossaryTerms: ['Vudedir'] },
      { sessionId: 'b', language: 'en', glossaryTerms: ['Anna', 'Vudedir'] },
    ])
    await models.hear('end a', 'First.')
    // The result carries the terms from the start of the run, so later steps use the same list as
    // the recogniser did.
    expect((await a.result()).smartGlossary).toEqual(['Vudedir'])
  })
})

test.each<[string, (run: ReturnType<typeof record>) => unknown]>([
  ['local-model-missing', () => models.refuse('start a', 'The local model is not installed.')],
  ['local-asr-start-failed', () => models.refuse('start a', 'Local ASR worker stopped.')],
  ['local-asr-cancelled', () => models.answer('start a', { cancelled: true })],
  ['local-asr-session-error', () => models.emit('error', { sessionId: 'a', message: '' })],
  ['local-asr-start-buffer-full', ({ push }) => push(2)],
])('fails with %s and sends nothing more', async (code, cause) => {
  const a = record('a')
  // At two bytes a sample this fills the startup buffer exactly to its limit, which is still
  // accepted. In the last row, one more sample overflows it.
  a.push(MAX_STARTUP_SAMPLES * 2)
  await cause(a)
  // The run has already failed here, so neither this chunk nor the end may be sent. The cancel
  // request goes out in every row, even where the start itself was refused.
  a.push(2)
  a.end()
  await expect(a.result()).rejects.toMatchObject({ code })
  expect(models.sent).toEqual(['start a', 'cancel a'])
})
