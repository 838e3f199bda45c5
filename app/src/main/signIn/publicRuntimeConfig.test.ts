import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { app } from '../../../testing/electron'
import { readPublicRuntimeConfig } from './publicRuntimeConfig'

let folder: string

beforeEach(() => {
  folder = mkdtempSync(path.join(os.tmpdir(), 'runtime-config-'))
  app.isPackaged = true
  app.getAppPath.mockReturnValue(folder)
  mkdirSync(path.join(folder, 'build'))
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => {
  rmSync(folder, { recursive: true })
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

const NOTHING = { VUDEDIR_SUPABASE_URL: '', VUDEDIR_SUPABASE_ANON_KEY: '' }

it.each([
  {
    case: 'takes the known keys of the file, trimmed, and the rest from the environment',
    file: '{"VUDEDIR_SUPABASE_URL": " https://file ", "VUDEDIR_APPLE_SIGN_IN_ENABLED": "true", "SECRET": "x"}',
    env: { VUDEDIR_SUPABASE_URL: 'https://env', VUDEDIR_SUPABASE_ANON_KEY: ' key ' },
    config: {
      VUDEDIR_SUPABASE_URL: 'https://file',
      VUDEDIR_SUPABASE_ANON_KEY: 'key',
      VUDEDIR_APPLE_SIGN_IN_ENABLED: 'true',
    },
  },
  {
    case: 'lets an unusable value in the file override the variable, but not its legacy names',
    file: '{"VUDEDIR_SUPABASE_URL": "  ", "VUDEDIR_SUPABASE_ANON_KEY": false}',
    env: { VUDEDIR_SUPABASE_URL: 'https://env', VUDEDIR_SUPABASE_ANON_KEY: 'key', SUPABASE_URL: 'https://earlier' },
    config: { ...NOTHING, VUDEDIR_SUPABASE_URL: 'https://earlier' },
  },
  { case: 'treats an array as an empty file', file: '[1]', env: {}, config: NOTHING },
  { case: 'logs a file that is not JSON', file: '{', env: {}, config: NOTHING, errors: 1 },
  {
    case: 'ignores the file when running from source',
    isPackaged: false,
    file: '{"VUDEDIR_SUPABASE_URL": "https://file"}',
    env: { DIVEDIRUZ_SUPABASE_URL: 'https://first', SUPABASE_URL: 'https://second' },
    config: { ...NOTHING, VUDEDIR_SUPABASE_URL: 'https://first' },
  },
])('$case', ({ file, env, config, errors = 0, isPackaged = true }) => {
  app.isPackaged = isPackaged
  writeFileSync(path.join(folder, 'build/public-runtime-config.json'), file)
  for (const [name, value] of Object.entries(env)) vi.stubEnv(name, value)
  expect(readPublicRuntimeConfig()).toEqual(config)
  expect(console.error).toHaveBeenCalledTimes(errors)
})
