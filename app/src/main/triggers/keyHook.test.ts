import { EventEmitter } from 'node:events'
import { existsSync } from 'node:fs'
import { expect, it, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { loadKeyHook, stopMacKeyHook } from './keyHook'

const threads = vi.hoisted(() => [] as { options: { workerData: string } }[])
vi.mock('node:worker_threads', () => ({
  Worker: class extends EventEmitter {
    constructor(
      _script: string,
      readonly options: { workerData: string },
    ) {
      super()
      threads.push(this)
      setImmediate(() => this.emit('exit', 0))
    }
  },
}))

it.each(['arm64', 'x64'])('leaves stopping the hook of a Mac (%s) to another thread', async (arch) => {
  expect(loadKeyHook()).not.toBeNull()
  expect(stopMacKeyHook()).toBeUndefined()
  runOn('darwin')
  vi.spyOn(process, 'arch', 'get').mockReturnValue(arch as NodeJS.Architecture)
  await stopMacKeyHook()
  const binary = threads.at(-1)?.options.workerData ?? ''
  expect(binary).toContain(`darwin-${arch}`)
  expect(existsSync(binary)).toBe(true)
  expect(stopMacKeyHook()).toBeUndefined()
})
