import { mkdirSync, mkdtempSync, rmdirSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { app } from '../../../testing/electron'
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
  mkdirSync(file)
  expect(ask('durable-values:read')).toEqual({})
  expect(ask('durable-values:write', { account: 'ada' })).toBe(false)
  rmdirSync(file)
  expect(ask('durable-values:write', { account: 'ada', mode: 'local' })).toBe(true)
  expect(ask('durable-values:write', { mode: null })).toBe(true)
  expect(ask('durable-values:read')).toEqual({ account: 'ada' })
})
