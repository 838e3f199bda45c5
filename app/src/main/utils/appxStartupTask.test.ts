import { once } from 'node:events'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { utilityProcess } from '../../../testing/electron'
import { runRealWorkers } from '../../../testing/localModels'
import { runOn } from '../../../testing/platform'
import { type ScriptedWorker, scriptWorkers } from '../../../testing/scriptedWorkers'
import { patiently } from '../../../testing/testRealTime'
import { STARTUP_TASK_STATE, setStartupTaskEnabled } from './appxStartupTask'

const { DISABLED, DISABLED_BY_USER, ENABLED } = STARTUP_TASK_STATE

beforeEach(() => {
  runOn('win32')
  Object.assign(process, { windowsStore: true })
})
afterEach(() => {
  Object.assign(process, { windowsStore: undefined })
  vi.useRealTimers()
})

it.each([
  [true, { state: ENABLED, enabled: true, blocked: false }],
  [false, { state: DISABLED, enabled: false, blocked: false }],
  [true, { state: DISABLED_BY_USER, enabled: false, blocked: true }],
])('asks a worker for %s, returns %j and ends the worker', async (enabled, expected) => {
  const workers = scriptWorkers()
  const result = setStartupTaskEnabled('Startup', enabled)
  const worker = await workers.at(0)
  await worker.answer('switch', { state: expected.state })
  expect(await result).toEqual({ ok: true, error: '', ...expected })
  expect(worker).toMatchObject({ received: [{ taskId: 'Startup', enabled }], isKilled: true })
})

it.each([
  ['crashes', (worker: ScriptedWorker) => worker.exit(), /stopped/],
  ['hangs', () => vi.advanceTimersToNextTimerAsync(), /timed out/],
])('returns a failure when the worker %s, and only then starts the next switch', async (_name, misbehave, error) => {
  vi.useFakeTimers()
  const workers = scriptWorkers()
  const first = setStartupTaskEnabled('Startup', true)
  const second = setStartupTaskEnabled('Startup', false)
  const worker = await workers.at(0)
  expect(workers.started).toHaveLength(1)
  await misbehave(worker)
  expect(await first).toMatchObject({ ok: false, state: null, error: expect.stringMatching(error) })
  await (await workers.at(1)).answer('switch', { state: DISABLED })
  expect(await second).toMatchObject({ ok: true, state: DISABLED })
})

it('passes on the error of the real worker, which has no package here, and ends its process', async () => {
  const started = runRealWorkers()
  const result = setStartupTaskEnabled('Startup', true)
  const exited = once(await vi.waitUntil(() => started[0], patiently), 'exit')
  expect(await result).toMatchObject({ ok: false, error: expect.stringMatching(/shared library|HRESULT/) })
  await exited
})

it('starts no worker outside a package', async () => {
  Object.assign(process, { windowsStore: false })
  expect(await setStartupTaskEnabled('Startup', true)).toMatchObject({ error: 'StartupTask bridge unavailable.' })
  expect(utilityProcess.fork).not.toHaveBeenCalled()
})
