/*
 * Drives the service with scripted workers, so a test decides when a load or a run is answered,
 * and with what. It submits its jobs first, waits until the worker has loaded and been asked to
 * run, and then releases the answers one by one, which moves the service's queue along. What
 * happened is read from the messages the worker received, from each job's text or failure message,
 * and from whether the worker was killed. The service keeps its worker, queue and counters in
 * module state that outlives a test, so the cleanup has to unload.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { offerTinyModels } from '../../../testing/localModels'
import { scriptWorkers } from '../../../testing/scriptedWorkers'
import type { LocalLlmRequest } from '../../shared/localLlm'
import { IDLE_UNLOAD_MS } from '../workers/idleTimer'
import { DEFAULT_LOCAL_LLM_ID } from './localLlmCatalog'
import { cancelLocalLlm, preloadLocalLlm, runLocalLlm, unloadLocalLlm } from './localLlmService'

vi.mock('../storage/jsonStore', () => ({ createJsonStore: () => new Map() }))

const REQUEST: LocalLlmRequest = { messages: [{ role: 'user', content: 'a secret question' }], maxTokens: 10 }
/**
 * The service merges this timing into its own, so the three output tokens turn up again in the
 * result of a job.
 */
const said = (text: string) => ({ text, timing: { outputTokens: 3 } })
/** The answer's text, or the failure's message. */
const outcomeOf = (job: ReturnType<typeof runLocalLlm>) =>
  job.then(
    ({ text }) => text,
    (error: Error) => error.message,
  )
/**
 * Without options a job has the scope 'actions', so each call also cancels the Ask jobs before it.
 */
const askJob = (onToken?: (text: string) => void) => outcomeOf(runLocalLlm(REQUEST, onToken))
const dictationJob = (signal?: AbortSignal) =>
  outcomeOf(runLocalLlm(REQUEST, null, null, { scope: 'dictation', signal }))

let workers: ReturnType<typeof scriptWorkers>

/** The worker, once it has loaded its model and was asked to run. */
async function running(index = 0) {
  const worker = await workers.at(index)
  await worker.answer('load')
  const { requestId } = await worker.asked('run')
  // Adds the helper to the worker object itself, not to a copy, so that a later read of isKilled
  // or types still shows its present state.
  return Object.assign(worker, {
    sendToken: (text: string) => worker.emit('message', { type: 'token', requestId, text }),
  })
}

beforeEach(async () => {
  const models = await offerTinyModels()
  // The second model is needed by the test that switches models; the other jobs name none and get
  // the default.
  for (const id of [DEFAULT_LOCAL_LLM_ID, 'qwen3-4b-q4km']) models.install(id)
  workers = scriptWorkers()
})
afterEach(async () => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  await unloadLocalLlm()
})

it('a new Ask job supersedes the one before it, whose late tokens are dropped', async () => {
  const tokens: string[] = []
  const first = askJob((text) => tokens.push(text))
  const worker = await running()
  worker.sendToken('early')
  // Submitting raises the generation, which makes the first job stale, and posts a cancel because
  // an Ask job has the turn. From here on its tokens are dropped.
  const second = askJob()
  worker.sendToken('late')
  // The cancelled run must still be answered, since the second job's turn starts only when the
  // first one has settled. The text 'first' is then discarded.
  await worker.answer('run', said('first'))
  await worker.answer('run', said('second'))
  expect([await first, await second, tokens]).toEqual(['cancelled', 'second', ['early']])
  // The second job finds the model loaded, so there is one load for two runs.
  expect(worker.types).toEqual(['load', 'run', 'cancel', 'run'])
})

it('runs dictations one after the other, untouched by a cancel of Ask', async () => {
  const jobs = [dictationJob(), askJob(), dictationJob()]
  const worker = await running()
  // A dictation has the turn, so no cancel is posted. The waiting Ask job only becomes stale, and
  // fails at the start of its turn without reaching the worker.
  cancelLocalLlm()
  expect(worker.types).toEqual(['load', 'run'])
  await worker.answer('run', said('one'))
  await worker.answer('run', said('two'))
  expect(await Promise.all(jobs)).toEqual(['one', 'cancelled', 'two'])
})

it('a signal ends only its own job, running or waiting, even if the answer still arrives', async () => {
  const [first, second] = [new AbortController(), new AbortController()]
  const jobs = [dictationJob(first.signal), dictationJob(second.signal), dictationJob()]
  const worker = await running()
  // The second job still waits and listens to its signal only from its turn on, so this abort
  // sends nothing to the worker.
  second.abort(new Error('second aborted'))
  expect(worker.types).toEqual(['load', 'run'])
  first.abort(new Error('first aborted'))
  await worker.answer('run', said('too late'))
  await worker.answer('run', said('third'))
  // An aborted job fails with the reason given to its own signal, not with the general
  // 'cancelled'.
  expect(await Promise.all(jobs)).toEqual(['first aborted', 'second aborted', 'third'])
  expect(worker.types).toEqual(['load', 'run', 'cancel', 'run'])
})

it.each(['an unload', 'a crash'])(
  '%s cancels what runs and what waits, and the next job gets a new worker',
  async (cause) => {
    const work = [dictationJob(), dictationJob(), preloadLocalLlm()]
    const worker = await running()
    if (cause === 'a crash') worker.exit()
    else await unloadLocalLlm()
    // The jobs reject, but a warm-up catches the cancellation and returns false.
    expect(await Promise.all(work)).toEqual(['cancelled', 'cancelled', false])
    // The waiting work notices the new lifecycle before it asks for a worker, so it does not start
    // one just to fail.
    expect(workers.started).toHaveLength(1)

    const next = dictationJob()
    await (await running(1)).answer('run', said('again'))
    expect(await next).toBe('again')
  },
)

it('replaces the worker for another model without cancelling the job', async () => {
  const jobs = [dictationJob(), outcomeOf(runLocalLlm(REQUEST, null, 'qwen3-4b-q4km', { scope: 'dictation' }))]
  const first = await running()
  await first.answer('run', said('one'))
  const second = await running(1)
  await second.answer('run', said('two'))
  expect(await Promise.all(jobs)).toEqual(['one', 'two'])
  // Switching stops the worker without starting a new lifecycle, which is why the waiting job
  // survives it.
  expect(first.isKilled).toBe(true)
  expect(second.received[0]).toMatchObject({ modelPath: expect.stringContaining('Qwen3-4B'), disableThinking: true })
})

it('a failed warm-up returns false, and the job loads again', async () => {
  const warmUp = preloadLocalLlm('Rewrite.')
  const job = dictationJob()
  await (await workers.at(0)).answer('load', new Error('out of memory'))
  // The failed load left no model marked as loaded, so the job sends a second load to the same
  // worker, still at index 0.
  await (await running()).answer('run', said('done'))
  expect([await warmUp, await job, await preloadLocalLlm(null, 'unknown')]).toEqual([false, 'done', false])
})

it('unloads ten minutes after the last job, and not during a long one', async () => {
  // Only the timeouts are faked. Other clocks and file access go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const jobs = [dictationJob(), dictationJob()]
  const worker = await running()
  await worker.answer('run', said('one'))
  await worker.asked('run')
  // While a job has the turn, a cancel must not restart the idle timer, or the long wait below
  // would unload the model in the middle of the run.
  cancelLocalLlm()
  await vi.advanceTimersByTimeAsync(2 * IDLE_UNLOAD_MS)
  await worker.answer('run', said('two'))
  expect(await Promise.all(jobs)).toEqual(['one', 'two'])
  // One millisecond short of the limit the worker still lives, and the next millisecond ends it.
  await vi.advanceTimersByTimeAsync(IDLE_UNLOAD_MS - 1)
  expect(worker.isKilled).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  expect(worker.isKilled).toBe(true)
})

it('logs one line for a job, without any text', async () => {
  const info = vi.spyOn(console, 'info')
  // The spaces make this no valid log id, so it is replaced by null and cannot carry text into the
  // log.
  const job = runLocalLlm(REQUEST, null, null, { runId: 'a secret in place of an id' })
  await (await running()).answer('run', said('a secret answer'))
  expect((await job).timing).toMatchObject({ coldStart: true, runId: null, outputTokens: 3 })
  expect(info.mock.calls).toEqual([['[LOCAL_LLM_TIMING]', expect.stringContaining('"outcome":"completed"')]])
  expect(info.mock.calls.join()).not.toContain('secret')
})
