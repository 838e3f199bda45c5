/*
 * Runs the startup check against a real worker process, then against a scripted one that either
 * answers the start request with an error or exits before answering.
 */
import { expect, it, vi } from 'vitest'
import { runRealWorkers } from '../../../testing/localModels'
import { scriptWorkers } from '../../../testing/scriptedWorkers'
import { checkRuntime } from './checkRuntime'

// Loading the runtime takes seconds on a busy machine.
vi.setConfig({ testTimeout: 90_000 })

it('passes where the runtime starts, and leaves no process behind', async () => {
  const workers = runRealWorkers()
  await checkRuntime()
  // checkRuntime does not await the worker's stop, so the process can outlive the resolved promise
  // for a moment.
  await vi.waitUntil(() => workers[0]?.pid === undefined)
})

it.each(['fails', 'crashes'])('reports a runtime that %s', async (how) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const workers = scriptWorkers()
  const checked = checkRuntime()
  const worker = await workers.at(0)
  if (how === 'fails') void worker.answer('start', new Error('Symbol not found'))
  else worker.exit()
  await expect(checked).rejects.toThrow(
    `download-runtime: ${how === 'fails' ? 'Symbol not found' : 'The process ended'}`,
  )
})
