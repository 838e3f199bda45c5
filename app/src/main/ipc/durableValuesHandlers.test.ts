import { mkdirSync, mkdtempSync, readdirSync, rmdirSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { app } from '../../../testing/electron'
import { smallDisk } from '../../../testing/localModels'
import { ask } from '../../../testing/testChannels'
import { setupDurableValuesHandlers } from './durableValuesHandlers'

vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))

let folder: string
beforeEach(() => {
  folder = mkdtempSync(path.join(os.tmpdir(), 'durable-'))
  app.getPath.mockReturnValue(folder)
  setupDurableValuesHandlers()
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

it('returns no values while the file cannot be read, because an error would interrupt the user with a dialog', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const file = path.join(folder, 'device-state.json')
  // A folder in the file's place makes both reading and writing fail until it is removed.
  mkdirSync(file)
  expect(ask('durable-values:read')).toEqual({})
  expect(ask('durable-values:write', { account: 'ada' })).toBe(false)
  rmdirSync(file)
  expect(ask('durable-values:write', { account: 'ada', mode: 'local' })).toBe(true)
  // null deletes a key: the merge gives account "ada" and mode null, and the filter leaves only
  // the account.
  expect(ask('durable-values:write', { mode: null })).toBe(true)
  expect(ask('durable-values:read')).toEqual({ account: 'ada' })
})

it.runIf(process.platform === 'linux')('forgets an account on a full disk, and refuses what does not fit', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const disk = await smallDisk(16)
  app.getPath.mockReturnValue(disk)
  ask('durable-values:write', { account: 'user-ada', profile: 'Ada' })
  // The failed write still uses up the space that was left, so later writes find the disk full.
  expect(() => writeFileSync(path.join(disk, 'filler'), Buffer.alloc(20_000))).toThrow('ENOSPC')

  // The longer profile needs more room than the stored content. The next write is shorter than
  // that content, so it succeeds even here.
  expect(ask('durable-values:write', { profile: 'Ada Lovelace, Countess of Lovelace' })).toBe(false)
  expect(ask('durable-values:write', { account: 'anon', profile: null })).toBe(true)
  setupDurableValuesHandlers()
  expect(ask('durable-values:read')).toEqual({ account: 'anon' })
  // Neither the refused write nor the successful one may leave a temporary file behind.
  expect(readdirSync(disk).sort()).toEqual(['device-state.json', 'filler'])
})
