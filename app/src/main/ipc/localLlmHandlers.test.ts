/*
 * Exercises the channels for on-device text models and for rewriting dictated text, with scripted
 * workers in place of real model processes. Each test sends requests through fake channels, then
 * plays the worker by answering its load and run messages at a chosen moment. That control over
 * timing lets a test cancel, switch or delete while a request is in flight. The stored
 * preferences, the messages sent and the fake page are shared by the tests, so they are reset
 * before each one.
 */
import { writeFileSync } from 'node:fs'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { offerTinyModels } from '../../../testing/localModels'
import { scriptWorkers } from '../../../testing/scriptedWorkers'
import { ask, sender, sent } from '../../../testing/testChannels'
import type { LocalPromptJob } from '../../shared/localLlm'
import { DEFAULT_LOCAL_LLM_ID as DEFAULT } from '../localLlm/localLlmCatalog'
import { unloadLocalLlm } from '../localLlm/localLlmService'
import { getLlmPath, requireLlm } from '../localLlm/localLlmStore'
import { setLocalNetworkLockEnabled } from '../localMode/localNetworkLock'
import { setupLocalLlmHandlers } from './localLlmHandlers'
import { setupLocalPromptHandlers } from './localPromptHandlers'

/**
 * Hoisted because vitest moves the mock factories above ordinary declarations, and the store
 * factory below needs this map.
 */
const stored = vi.hoisted(() => new Map<string, unknown>())
// Every store created by the code under test is this one map, so a test can read or change a
// preference directly.
vi.mock('../storage/jsonStore', () => ({ createJsonStore: () => stored }))
vi.mock('../localLlm/checkRuntime', () => ({ checkRuntime: async () => {} }))
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))

const OTHER = 'qwen3-4b-q4km'
/**
 * The speed test below expects 4000 ms for the rewrite and 30 tokens per second, which matches 30
 * tokens over the 1000 ms of generation.
 */
const TIMING = { inferenceMs: 4000, outputTokens: 30, generationAfterFirstTokenMs: 1000 }
const said = (text: string, truncated = false) => ({ text, truncated, timing: TIMING })

let models: Awaited<ReturnType<typeof offerTinyModels>>
let workers: ReturnType<typeof scriptWorkers>

const activeModel = () => ask('local-llm:get-status').activeModelId
/** The rewritten text, or the failure's message. */
const rewrite = (job: Partial<LocalPromptJob> = {}) =>
  Promise.resolve(
    ask('local-llm:apply-prompt', { requestId: 'one', text: 'so um hello', prompt: 'Fix.', ...job }),
  ).then(
    ({ text }) => text,
    (error: Error) => error.message,
  )

/**
 * The index counts worker starts within a test: 0 is the first worker, 1 the one that replaces it.
 * A worker stays in its loading state until this answer is given.
 */
async function loadedWorker(index = 0) {
  const worker = await workers.at(index)
  await worker.answer('load')
  return worker
}

/**
 * The preload is awaited only after the worker has been answered; awaiting it first would wait for
 * a load that nobody completes.
 */
async function warmWorker() {
  const warm = ask('local-llm:preload', {})
  const worker = await loadedWorker()
  await warm
  return worker
}

beforeEach(async () => {
  models = await offerTinyModels()
  workers = scriptWorkers()
  stored.clear()
  sent.length = 0
  // Drops the listeners that requests of an earlier test left on the shared page.
  sender.removeAllListeners()
  // Rewrites are refused outside Local mode, so each test starts inside it.
  setLocalNetworkLockEnabled(true)
  setupLocalLlmHandlers()
  setupLocalPromptHandlers()
})
// The promise is returned, so the next test starts only after the worker of this one has been
// unloaded.
afterEach(() => unloadLocalLlm())

it('lists the models, and falls back to the default when the stored choice is no longer in the catalog', () => {
  stored.set('localTextActions.modelId', 'retired')
  const { models, activeModelId } = ask('local-llm:get-status')
  expect(activeModelId).toBe(DEFAULT)
  expect(models.map(({ id, status }) => `${id} ${status.state}`)).toEqual(
    [DEFAULT, OTHER, 'qwen3.5-2b-q4km', 'gemma-4-e2b-it-qat-q4'].map((id) => `${id} not-installed`),
  )
})

it('the first model that is downloaded becomes the active one and is warmed up, a later one is not', async () => {
  await ask('local-llm:download-model', OTHER)
  expect(activeModel()).toBe(OTHER)
  const worker = await loadedWorker()
  // By now the active model is installed, so this download neither replaces the choice nor touches
  // the loaded worker.
  await ask('local-llm:download-model', DEFAULT)
  expect([activeModel(), worker.isKilled, workers.started.length]).toEqual([OTHER, false, 1])
  // One announcement for each of the two downloads.
  expect(sent).toEqual(Array(2).fill([['main', 'ask'], 'local-llm:status-changed']))
})

describe('with the default model installed', () => {
  beforeEach(() => models.install(DEFAULT))

  it('selects only a model that is known, present and intact', async () => {
    const worker = await warmWorker()
    // An unknown id is refused before any asynchronous work begins, so the request throws
    // directly. The next two refusals come from the file check and are therefore rejected
    // promises.
    expect(() => ask('local-llm:select-model', '../anything')).toThrow('Unknown local model')
    await expect(ask('local-llm:select-model', OTHER)).rejects.toThrow('model-missing')
    models.install(OTHER)
    // The zero-filled file has exactly the expected size, so only a check of its content can
    // refuse it.
    writeFileSync(getLlmPath(requireLlm(OTHER)), Buffer.alloc(requireLlm(OTHER).sizeBytes))
    await expect(ask('local-llm:select-model', OTHER)).rejects.toThrow('model-checksum')
    // The choice is stored and the worker unloaded only after the check has passed, so three
    // failed selections leave both as they were.
    expect([activeModel(), worker.isKilled]).toEqual([DEFAULT, false])

    models.install(OTHER)
    // Deliberately not awaited: the change is marked as in progress before its first wait, so the
    // deletion on the next line meets it every time.
    const selected = ask('local-llm:select-model', OTHER)
    await expect(ask('local-llm:delete-model', OTHER)).rejects.toThrow('Wait for the model change to finish')
    expect([(await selected).activeModelId, worker.isKilled]).toEqual([OTHER, true])
  })

  it('unloads only when the active model is deleted, and keeps that model selected', async () => {
    models.install(OTHER)
    const worker = await warmWorker()
    await ask('local-llm:delete-model', OTHER)
    expect(worker.isKilled).toBe(false)
    expect((await ask('local-llm:delete-model', DEFAULT)).status.state).toBe('not-installed')
    // The deleted model remains the stored choice although its file is gone.
    expect([activeModel(), worker.isKilled]).toEqual([DEFAULT, true])
  })

  it('rates a speed test, and unloads a model that is not the active one', async () => {
    models.install(OTHER)
    const test = ask('local-llm:benchmark', OTHER)
    // The first test is still waiting for its worker here, so the second is refused at once.
    await expect(ask('local-llm:benchmark', DEFAULT)).rejects.toThrow('Another model test is running')
    const worker = await loadedWorker()
    await worker.answer('run', said('Rewritten.'))
    expect(await test).toMatchObject({ modelId: OTHER, rewriteMs: 4000, tokensPerSecond: 30, rating: 'ok' })
    // The tested model is not the active one, so its worker is not kept for later rewrites.
    expect(worker.isKilled).toBe(true)
  })

  it('a speed test does not cancel the rewrite that is queued after it', async () => {
    models.install(OTHER)
    const test = ask('local-llm:benchmark', OTHER)
    const tested = await loadedWorker()
    // This rewrite needs the default model while the worker holds the other one, so it waits in
    // the queue behind the test.
    const waiting = rewrite()
    await tested.answer('run', said('Sample.'))
    await test
    // The queued job gets a second worker, index 1, with its own load. Had the end of the test
    // unloaded everything, the job would have been cancelled instead.
    await (await loadedWorker(1)).answer('run', said('Hello.'))
    expect(await waiting).toBe('Hello.')
  })

  // Each row gives the worker's answer, what happens while that answer is pending, and the text or
  // error that the page receives. For example, ' Hello.\n' arrives trimmed as 'Hello.', and
  // cancelling 'two' does not disturb the running request 'one'.
  it.each<[string, object, () => unknown, string]>([
    ['an answer', said(' Hello.\n'), () => {}, 'Hello.'],
    ['a cut answer', said('Hel', true), () => {}, 'local-prompt-truncated'],
    ['a blank answer', said(' \n'), () => {}, 'local-prompt-empty-result'],
    ['leaving Local mode', said('Hello.'), () => setLocalNetworkLockEnabled(false), 'local-prompt-mode-changed'],
    ['another active model', said('Hello.'), () => stored.set('localTextActions.modelId', OTHER), 'cancelled'],
    ['the cancel of another request', said('Hello.'), () => ask('local-llm:cancel-prompt', 'two'), 'Hello.'],
    ['its own cancel', said('Hello.'), () => ask('local-llm:cancel-prompt', 'one'), 'This operation was aborted'],
    ['the end of its page', said('Hello.'), () => sender.emit('destroyed'), 'This operation was aborted'],
  ])('a rewrite and %s', async (_title, result, meanwhile, expected) => {
    const outcome = rewrite()
    const worker = await loadedWorker()
    const messages = [
      { role: 'system', content: 'Fix.' },
      { role: 'user', content: 'so um hello' },
    ]
    // Waits until the request has reached the worker, so that the event of the row falls between
    // question and answer.
    expect(await worker.asked('run')).toMatchObject({ request: { messages } })
    meanwhile()
    // The worker answers even in the cancelled rows, which shows that a late answer does not undo
    // the cancellation.
    await worker.answer('run', result)
    expect(await outcome).toBe(expected)
  })

  it('rejects an invalid, oversized or excess rewrite before the model runs', async () => {
    expect(await rewrite({ requestId: 'not an id' })).toBe('Invalid prompt request')
    // Both refusals so far happen before a request is registered, so all eight places are still
    // free for the loop below.
    expect(await rewrite({ prompt: 'x'.repeat(8001) })).toBe('local-prompt-too-long')
    for (let count = 0; count < 8; count++) void rewrite({ requestId: `job-${count}` })
    // A repeated id is checked before the limit, so it is reported as invalid although the places
    // are full. The next request has a fresh id and is the ninth, hence busy.
    expect(await rewrite({ requestId: 'job-0' })).toBe('Invalid prompt request')
    expect(await rewrite()).toBe('local-prompt-busy')
    setLocalNetworkLockEnabled(false)
    // The mode is checked before everything else, so this error wins over the full queue.
    expect(await rewrite()).toBe('local-prompt-mode-changed')
    expect(ask('local-llm:preload', { prompt: 'Fix.' })).toBe(false)
  })

  it('loads the model for an instruction that is too long to prime', async () => {
    const warm = ask('local-llm:preload', { prompt: 'x'.repeat(8001) })
    const worker = await loadedWorker()
    // The preload succeeds, but the worker is asked only to load: the long instruction was left
    // out, not refused.
    expect([await warm, worker.types]).toEqual([true, ['load']])
  })
})
