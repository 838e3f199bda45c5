/*
 * Drives the speech service with scripted workers that answer a request only when the test says
 * so, which lets a test act between any two steps of a load or a session. Sessions, the loaded
 * model and the exit of earlier workers are module state, so the service is imported afresh for
 * each test. The tests follow the messages that reach a worker, the glossary that is loaded when
 * operations overlap, and what a cancel, a crash or an unload leaves behind.
 */
import { setImmediate as settle } from 'node:timers/promises'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { offerTinyModels } from '../../../testing/localModels'
import { scriptWorkers } from '../../../testing/scriptedWorkers'
import { IDLE_UNLOAD_MS } from '../workers/idleTimer'
import { DEFAULT_LOCAL_MODEL_ID, DEV_LONG_CHUNK_MODEL_ID } from './localModelCatalog'

const RESULT = { text: 'Hello.', audioSeconds: 1, computeRtf: 0.1 }
const STOPPED = 'Local ASR worker stopped.'

let service: typeof import('./localAsrService')
let workers: ReturnType<typeof scriptWorkers>

const start = (sessionId: string, ...glossaryTerms: string[]) =>
  service.startLocalAsrSession({ sessionId, glossaryTerms })
const preload = (...terms: string[]) => service.ensureLocalModelLoaded(undefined, terms)
/**
 * One second is 16,000 samples of 2 bytes each, so 32,000 bytes.
 */
const transcribe = (seconds: number, ...glossaryTerms: string[]) =>
  service.transcribeLocalRecording({ pcm: new Uint8Array(seconds * 32_000), glossaryTerms })

/** A session on the first worker, which has loaded these terms. */
async function runningSession(sessionId: string, ...terms: string[]) {
  const started = start(sessionId, ...terms)
  const worker = await workers.at(0)
  await worker.answer('load')
  await worker.answer('start')
  await started
  return worker
}

beforeEach(async () => {
  ;(await offerTinyModels()).install(DEFAULT_LOCAL_MODEL_ID)
  workers = scriptWorkers()
  vi.resetModules()
  service = await import('./localAsrService')
})
afterEach(() => void vi.useRealTimers())

it('holds the audio and the end of a dictation that is over before the model has loaded', async () => {
  const started = start('one')
  // The session has no worker yet, so these bytes are queued: 3200 at 32 per millisecond are 100
  // ms.
  service.pushLocalAsrAudio('one', new Uint8Array(3200))
  const ended = service.endLocalAsrSession('one')
  const worker = await workers.at(0)
  await worker.answer('load')
  await worker.answer('start')
  await worker.answer('end', RESULT)

  // The end waits for the start, and the queue is posted right after the start request, so the
  // audio comes before the end.
  expect(worker.types).toEqual(['load', 'start', 'audio', 'end'])
  expect(await started).toMatchObject({ coldStart: true, queuedChunks: 1, queuedAudioMs: 100 })
  expect(await ended).toEqual(RESULT)
  await expect(service.endLocalAsrSession('one')).rejects.toThrow('Local transcription session was not started.')
})

// The terms are sorted and freed of duplicates before they become part of the key, so both
// sessions ask for the same configuration.
it('shares the worker between sessions with the same terms in any order', async () => {
  const worker = await runningSession('one', 'Zoë', 'Ada')
  const second = start('two', 'Ada', 'Zoë', 'Ada')
  await worker.answer('start')
  expect(await second).toMatchObject({ coldStart: false })
  expect(worker.received[0]).toMatchObject({ glossaryTerms: ['Ada', 'Zoë'] })
  expect(workers.started).toHaveLength(1)
})

it('uses the loaded glossary for whatever begins while something runs, and a changed one once nothing runs', async () => {
  const worker = await runningSession('one', 'Ada')
  expect(await preload('Zoë')).toEqual({ deferred: true })
  // Both ask for Zoë but take over the configuration of the running session, so they need no
  // second worker.
  const [second, recording] = [start('two', 'Zoë'), transcribe(1, 'Zoë')]
  await worker.answer('start')
  expect(await second).toMatchObject({ coldStart: false })
  service.cancelLocalAsrSession('one')
  service.cancelLocalAsrSession('two')
  // The recording still holds its reservation after both cancels and goes on with the old
  // glossary. Its first block goes out only once the pause that the dictations caused is over.
  for (const request of ['start', 'decode', 'end']) await worker.answer(request, RESULT)
  await recording
  expect(workers.started).toHaveLength(1)

  // Nothing is reserved any more, so the new terms now count and replace the worker.
  void start('three', 'Zoë')
  expect(await (await workers.at(1)).asked('load')).toMatchObject({ glossaryTerms: ['Zoë'] })
})

// The refusal comes before anything is reserved, so the running session keeps its entry and its
// reservation.
it('refuses a second start of the same session', async () => {
  await runningSession('one')
  await expect(start('one')).rejects.toThrow('already started')
})

// The 2.5 seconds are sent as blocks of 32,000, 32,000 and 16,000 bytes. The dictation starts
// during the first, and the other two follow after its end.
it('pauses a recording after its current second until the dictation is over', async () => {
  const recording = transcribe(2.5)
  const worker = await workers.at(0)
  for (const request of ['load', 'start']) await worker.answer(request)
  const block = await worker.asked('decode')
  expect((block.pcm as Uint8Array).length).toBe(32_000)

  const started = start('one')
  await worker.answer('decode')
  await worker.answer('start')
  await started
  const ended = service.endLocalAsrSession('one')
  await worker.answer('end', RESULT)
  await ended
  expect(worker.types).toEqual(['load', 'start', 'decode', 'start', 'end'])

  for (const request of ['decode', 'decode', 'end']) await worker.answer(request, RESULT)
  expect(await recording).toEqual(RESULT)
})

// The crash forgets the dictation, which also lifts its pause on recordings. If that were missed,
// the second recording would start but never get to decode.
it('does not leave a recording waiting for a dictation that was lost in a crash', async () => {
  const worker = await runningSession('one')
  const recording = transcribe(1)
  await worker.answer('start')
  worker.exit()
  await expect(recording).rejects.toThrow(STOPPED)
  void transcribe(1)
  const next = await workers.at(1)
  for (const request of ['load', 'start']) await next.answer(request)
  await next.asked('decode')
})

it('starts the worker for other terms only after the old one has exited', async () => {
  const old = await runningSession('one', 'Ada')
  // The old worker is told to stop but stays alive, so the new load has to wait for its exit. The
  // audio that arrives meanwhile is queued.
  old.exitsWhenKilled = false
  service.cancelLocalAsrSession('one')
  const started = start('two', 'Zoë')
  service.pushLocalAsrAudio('two', new Uint8Array(2))
  // Gives the pending promises time to run, so that a second worker started too early would show
  // up.
  await settle()
  expect([old.isKilled, workers.started.length]).toEqual([true, 1])

  old.exit()
  const next = await workers.at(1)
  await next.answer('load')
  await next.answer('start')
  await started
  expect(next.types).toEqual(['load', 'start', 'audio'])
})

// The load itself is not aborted. When it is done, the session is no longer registered and returns
// before its start request. The cancel also frees the glossary, so the second session can reserve
// other terms.
it('never starts a session that was cancelled while the model loaded', async () => {
  const cancelled = start('one', 'Ada')
  const first = await workers.at(0)
  service.cancelLocalAsrSession('one')
  void start('two', 'Zoë')
  await first.answer('load')
  expect(await cancelled).toEqual({ sessionId: 'one', cancelled: true })
  expect(await (await workers.at(1)).asked('load')).toMatchObject({ glossaryTerms: ['Zoë'] })
  expect(first.types).toEqual(['load'])
})

// A preload reserves nothing, so the one for Zoë passes the first check and waits for the load of
// Ada. Meanwhile the session reserves Ada, and the check after the wait turns the preload away
// instead of replacing the worker.
it('defers a waiting preload for other terms when a session has reserved the loading worker', async () => {
  void preload('Ada')
  const worker = await workers.at(0)
  const waiting = preload('Zoë')
  void start('one', 'Ada')
  await worker.answer('load')
  expect(await waiting).toEqual({ deferred: true })

  // A further session still joins the same worker, which shows that the deferred preload did not
  // drop the finished load.
  void start('two', 'Ada')
  await settle()
  expect(worker.isKilled).toBe(false)
  expect(worker.types).toEqual(['load', 'start', 'start'])
})

// The reload has noted the generation and waits for the exit. The unload raises the generation, so
// the reload gives up when the exit comes and starts no worker.
it('an unload stops a reload that waits for the old worker', async () => {
  const old = await runningSession('one', 'Ada')
  old.exitsWhenKilled = false
  service.cancelLocalAsrSession('one')
  const reload = preload('Zoë')
  await settle()
  void service.unloadLocalAsr()
  old.exit()
  await expect(reload).rejects.toThrow(STOPPED)
  expect(workers.started).toHaveLength(1)
})

it('loads nothing more once a worker has refused to exit', async () => {
  const old = await runningSession('one')
  old.exitsWhenKilled = false
  // Switched on only now, so that the session above starts in real time and the five-second limit
  // for the exit is faked.
  vi.useFakeTimers()
  void service.unloadLocalAsr()
  await vi.advanceTimersByTimeAsync(5000)
  // The failed exit stays in the retirement promise that each new load awaits first, so a second
  // set of weights cannot join one that may still be in memory.
  await expect(preload()).rejects.toThrow('Local ASR worker did not stop.')
  expect(workers.started).toHaveLength(1)
})

// A crash releases the reservation of the lost session. Otherwise the next one would be given Ada
// again instead of its own terms.
it('a crash fails the pending requests, frees the glossary, and the next session gets a new worker', async () => {
  const crashed = await runningSession('one', 'Ada')
  const ended = service.endLocalAsrSession('one')
  await crashed.asked('end')
  crashed.exit()
  await expect(ended).rejects.toThrow(STOPPED)
  void start('two', 'Zoë')
  await (await workers.at(1)).asked('load')
})

// The failed load is forgotten and so is its session, which allows the same id again. The worker
// that failed is retired before the next one starts.
it('tries a failed load again, with a new worker', async () => {
  const started = start('one')
  await (await workers.at(0)).answer('load', new Error('Please check your config!'))
  await expect(started).rejects.toThrow('Please check your config!')
  void start('one')
  await (await workers.at(1)).asked('load')
})

// While a session holds a reservation, the idle timer only restarts itself, here for three whole
// periods. The request for the end counts as use, so the full period runs from there: still loaded
// one minute before it is over, stopped when it is.
it('unloads after ten idle minutes, but never during a session', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const worker = await runningSession('long')
  await vi.advanceTimersByTimeAsync(3 * IDLE_UNLOAD_MS)
  const ended = service.endLocalAsrSession('long')
  await worker.answer('end', RESULT)
  await ended
  await vi.advanceTimersByTimeAsync(IDLE_UNLOAD_MS - 60_000)
  expect(worker.isKilled).toBe(false)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(worker.isKilled).toBe(true)
})

// Both names fail while the configuration is being built, before a load begins. The second model
// is in the catalogue, but the set-up installs only the default one.
it('names a model that is unknown or not installed, and starts no worker', async () => {
  await expect(service.ensureLocalModelLoaded('../x')).rejects.toThrow('Unknown local model: ../x')
  await expect(service.ensureLocalModelLoaded(DEV_LONG_CHUNK_MODEL_ID)).rejects.toThrow('not installed')
  expect(workers.started).toEqual([])
})
