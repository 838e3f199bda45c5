/** The speech channels with the real worker and the real runtime, on the tone model. */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { play, playAsWav } from '../../../../servers/models/tones'
import { offerTinyModels, runRealWorkers, temporaryFolder } from '../../../testing/localModels'
import { ask, sender } from '../../../testing/testChannels'
import { unloadLocalAsr } from '../localAsr/localAsrService'
import { DEFAULT_LOCAL_MODEL_ID as ID, requireModel } from '../localAsr/localModelCatalog'
import { getModelDir } from '../localAsr/localModelStore'
import { setupLocalAsrHandlers } from './localAsrHandlers'

vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))

let models: Awaited<ReturnType<typeof offerTinyModels>>
/**
 * Grows as workers are started. A worker's pid is undefined before its process has spawned and
 * after it has ended, which is how the tests tell whether one is running.
 */
let workers: ReturnType<typeof runRealWorkers>

const sentOn = (channel: string) => sender.sent.filter(([name]) => name === channel).map(([, value]) => value)
/**
 * Being async, it turns an error thrown at once by the handler into a rejection, so that
 * expect(...).rejects covers both.
 */
const transcribe = async (text: string, options = {}) =>
  ask('local-asr:transcribe-recording', { pcm: play(text).buffer, ...options })
const replaceModelFile = (name: string, content: string | Buffer) =>
  writeFileSync(path.join(getModelDir(requireModel()), name), content)

beforeEach(async () => {
  models = await offerTinyModels()
  workers = runRealWorkers()
  // The sender is shared by all tests, so listeners and messages of the previous one must go. The
  // array is emptied in place, because sentOn reads that same array.
  sender.removeAllListeners().sent.length = 0
  setupLocalAsrHandlers()
})
afterEach(async () => {
  // Ends the worker first, so that none outlives its test or is reused with another test's model
  // or glossary.
  await unloadLocalAsr()
  vi.unstubAllEnvs()
})

it('reports a download’s progress and result to the page', async () => {
  // Only one request is answered with 404, so the first download fails and the second one
  // succeeds.
  models.steering.tell({ path: '/', times: 1, answer: { status: 404 } })
  await expect(ask('local-asr:download-model')).rejects.toThrow(/^download-network/)
  expect(sentOn('local-asr:download-progress').at(-1)).toMatchObject({
    state: 'error',
    message: expect.stringMatching(/^download-network/),
  })

  expect(await ask('local-asr:download-model')).toMatchObject({ id: ID, status: { state: 'installed' } })
  expect(sentOn('local-asr:download-progress').at(-1)).toEqual({ id: ID, state: 'installed' })
  expect(await ask('local-asr:benchmark')).toMatchObject({
    textLength: 'Hello world, we meet today.'.length,
    threads: 1,
  })

  expect(await ask('local-asr:delete-model')).toMatchObject({ status: { state: 'not-installed' } })
  // The benchmark started this worker, and deleting the model must have ended it.
  expect(workers[0]?.pid).toBeUndefined()
})

it('does not switch to the development model before it is installed', async () => {
  expect(await ask('local-asr:dev-long-chunk', 'enable')).toEqual({ enabled: false, state: 'not-installed' })
})

describe('with the model installed', () => {
  beforeEach(() => models.install(ID))

  it('streams a dictation: partial texts while it is spoken, and the last word after the end', async () => {
    const text = 'Hello world, see you at 10.'
    const samples = play(text)
    // Not awaited, so the audio below is sent while the model still loads. It has to be queued,
    // which queuedChunks confirms: one chunk for each 1600 samples, or 0.1 s at 16 kHz.
    const started = ask('local-asr:start-session', { sessionId: 'one' })
    // Views into one buffer, as a page's capture sends them.
    for (let at = 0; at < samples.length; at += 1600) ask('local-asr:audio', 'one', samples.subarray(at, at + 1600))
    // Something that is not audio must be ignored: the text and the length in seconds below stay
    // those of the real samples.
    ask('local-asr:audio', 'one', 'not audio' as never)
    const result = await ask('local-asr:end-session', 'one')

    expect(await started).toMatchObject({ coldStart: true, queuedChunks: samples.length / 1600 })
    expect(result).toMatchObject({ text, audioSeconds: samples.length / 16_000 })
    expect(result.timestamps).toHaveLength(result.tokens.length)
    const partials = (sentOn('local-asr:partial') as { text: string }[]).map((partial) => partial.text)
    expect(partials.length).toBeGreaterThan(2)
    // Fails if a partial text is sent twice or is not a beginning of the final text, because the
    // Set removes the one and the filter the other.
    expect(partials).toEqual([...new Set(partials)].filter((partial) => text.startsWith(partial)))
  })

  // Both names put a non-ASCII letter into the temporary path. The Western Windows code page
  // contains ö but not Ł, so the second covers a path that it cannot express.
  it.each(['Jörg', 'Łukasz'])(
    'biases recognition towards %s’s glossary, and leaves no file of it behind',
    async (name) => {
      const temporary = path.join(temporaryFolder(), name)
      mkdirSync(temporary)
      // Node takes the temporary folder from TMPDIR on Linux and macOS, and from TEMP or TMP on
      // Windows.
      for (const variable of ['TMPDIR', 'TEMP', 'TMP']) vi.stubEnv(variable, temporary)
      expect((await transcribe('Catrin, Zoe, Cat.')).text).toBe('Catrin, Zoe, Cat.')
      // Each word close to a term takes the term's spelling, while "Cat" stays as it is, although
      // "Katrin" begins with a similar sound.
      expect((await transcribe('Catrin, Zoe, Cat.', { glossaryTerms: ['Zoë', 'Katrin'] })).text).toBe(
        'Katrin, Zoë, Cat.',
      )
      expect(readdirSync(temporary).filter((name) => name.startsWith('vudedir'))).toEqual([])
      // Another glossary needs another worker: the first has ended, the second still runs.
      expect(workers.map(({ pid }) => pid !== undefined)).toEqual([false, true])
    },
  )

  it('transcribes all of a long recording in the requested language', async () => {
    const long = Array(60).fill('yes').join(' ')
    // The region is no obstacle: "ru-RU" gives Russian words. All 60 must be there, so nothing may
    // be cut off or lost where a long recording is divided.
    expect((await transcribe(long, { language: 'ru-RU' })).text).toBe(long.replaceAll('yes', 'да'))
    expect((await transcribe('yes', { language: 'el' })).text).toBe('yes')
    // An empty recording is not an error. It lasts zero seconds, so computeRtf is null instead of
    // a number.
    const nothing = await ask('local-asr:transcribe-recording', { pcm: new ArrayBuffer(0) })
    expect(nothing).toMatchObject({ text: '', audioSeconds: 0, computeRtf: null })
  })

  it('reports an incomplete audio sample to the session’s page, and continues', async () => {
    await ask('local-asr:start-session', { sessionId: 'one' })
    // Three bytes are one and a half 16-bit samples. The chunk is reported to the page, and the
    // valid one after it is still recognized.
    ask('local-asr:audio', 'one', new Uint8Array(3))
    ask('local-asr:audio', 'one', play('yes'))
    expect((await ask('local-asr:end-session', 'one')).text).toBe('yes')
    expect(sentOn('local-asr:session-error')).toEqual([
      { sessionId: 'one', message: expect.stringContaining('16-bit') },
    ])
  })

  it('frees the glossary when the page of a running session is reloaded', async () => {
    await ask('local-asr:start-session', { sessionId: 'one', glossaryTerms: ['Ada'] })
    // The running session still uses the glossary with "Ada", so loading another one is deferred.
    expect(await ask('local-asr:preload', undefined, ['Zoë'])).toEqual({ deferred: true })
    // A reloaded page can no longer end its session, so the navigation has to do it. The same
    // preload then goes through.
    sender.emit('did-navigate')
    expect(await ask('local-asr:preload', undefined, ['Zoë'])).toMatchObject({ glossaryTermCount: 1 })
  })

  it('survives a runtime that ends its process, and works again once the model is intact', async () => {
    // The broken vocabulary fails in two ways: without a glossary the runtime ends the whole
    // process, and with one the vocabulary is checked first and gives a clear error.
    replaceModelFile('tokens.txt', 'a 0 and more\n')
    await expect(transcribe('yes')).rejects.toThrow('Local ASR worker stopped.')
    await expect(transcribe('yes', { glossaryTerms: ['Ada'] })).rejects.toThrow('Invalid local model token vocabulary.')
    models.install(ID)
    expect((await transcribe('yes')).text).toBe('yes')
  })

  it('refuses a benchmark clip at another sample rate', async () => {
    const clip = playAsWav('yes')
    // Bytes 24 to 27 of a WAV header hold the sample rate as a little-endian number. Only the
    // header changes; the sound stays the same.
    clip.writeUInt32LE(44_100, 24)
    replaceModelFile('test_wavs/uk.wav', clip)
    await expect(ask('local-asr:benchmark')).rejects.toThrow('Benchmark clip must be mono PCM16 16 kHz.')
  })

  it('ends a worker that is unloaded before its process has spawned', async () => {
    const loading = ask('local-asr:preload')
    // Gives way to promise callbacks only, so the event loop cannot move on to the spawn and the
    // worker is caught before it has a pid.
    while (!workers.length) await Promise.resolve()
    expect(workers[0]?.pid).toBeUndefined()
    // The rejection gets its handler before the unload causes it; otherwise it could count as
    // unhandled.
    const refused = expect(loading).rejects.toThrow('Local ASR worker stopped.')
    await unloadLocalAsr()
    await refused
    // The unload must not block later work: a new worker starts and transcribes.
    expect((await transcribe('yes')).text).toBe('yes')
  })
})
