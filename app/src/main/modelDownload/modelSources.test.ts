import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { startServers } from '../../../../servers/start'
import { temporaryFolder } from '../../../testing/localModels'
import { configureModelSources } from './backend'
import type { Fetch } from './downloadAttempt'
import { mergeSourceUrls, resolveModelSourceUrls, type SourceRow } from './modelSources'

const UPSTREAM = 'https://huggingface.co/Qwen/Qwen3-4B-GGUF/resolve/main/model.gguf'
const MIRROR = 'https://project.example/storage/v1/object/public/models/id/model.gguf'
const EXTRA = 'https://cdn-lfs.hf.co/model.gguf'
const BUILT_IN = [UPSTREAM, MIRROR]
const row = (url: string, priority = 1, enabled = true): SourceRow => ({ url, priority, enabled })

let cacheFile: string
const resolve = (fetchImpl: Fetch, id = 'id') =>
  resolveModelSourceUrls(id, BUILT_IN, { fetchImpl, cacheFile, log() {} })
const answering =
  (body: unknown, status = 200) =>
  async () =>
    Response.json(body, { status })

beforeEach(() => {
  configureModelSources({ supabaseUrl: 'https://project.example/', anonKey: 'key' })
  cacheFile = path.join(temporaryFolder(), 'download-sources.json')
})

it.each<[string, SourceRow[], string[]]>([
  ['orders by priority', [row(UPSTREAM, 10), row(MIRROR, 5)], [MIRROR, UPSTREAM]],
  ['puts a further address first', [row(EXTRA)], [EXTRA, UPSTREAM, MIRROR]],
  ['removes a disabled address', [row(UPSTREAM, 1, false)], [MIRROR]],
  ['never leaves a model without a source', BUILT_IN.map((url) => row(url, 1, false)), BUILT_IN],
  [
    'cannot lead to another host, to plain http or to another bucket',
    [
      'https://evil.example/m',
      EXTRA.replace('https', 'http'),
      MIRROR.replace('models', 'audio'),
      'file:///etc/passwd',
    ].map((url) => row(url)),
    BUILT_IN,
  ],
])('the table %s', (_title, rows, expected) => {
  expect(mergeSourceUrls(BUILT_IN, rows)).toEqual(expected)
})

it('reads the model’s own rows from the backend, whose table the public key cannot change', async () => {
  const { addresses, backend, stop } = await startServers()
  onTestFinished(stop)
  configureModelSources({ supabaseUrl: addresses.backend, anonKey: backend.anonKey })
  await backend.database.query(
    `insert into model_download_sources values ('id', $1, 1, true), ('other', $2, 1, false)`,
    [EXTRA, UPSTREAM],
  )
  await fetch(`${addresses.backend}/rest/v1/model_download_sources`, {
    method: 'POST',
    headers: { apikey: backend.anonKey },
    body: JSON.stringify({ model_id: 'id', url: MIRROR, enabled: false }),
  })
  expect(await resolve(fetch)).toEqual([EXTRA, UPSTREAM, MIRROR])
})

it.each<[string, Fetch]>([
  ['a failing table', answering([], 500)],
  ['an answer that is no list', answering({ rows: [] })],
  ['no network', () => Promise.reject(new Error('offline'))],
])('with %s, uses the valid rows that were read last, else the built-in addresses', async (_title, failing) => {
  writeFileSync(cacheFile, '[damaged')
  expect(await resolve(failing)).toEqual(BUILT_IN)
  await resolve(answering([row(EXTRA), null, { url: UPSTREAM, priority: '0', enabled: false }]))
  expect(await resolve(failing)).toEqual([EXTRA, ...BUILT_IN])
})

it('caches the rows of two downloads that start together', async () => {
  await Promise.all(['one', 'two'].map((id) => resolve(answering([row(EXTRA)]), id)))
  expect(Object.keys(JSON.parse(readFileSync(cacheFile, 'utf8'))).sort()).toEqual(['one', 'two'])
  expect(readdirSync(path.dirname(cacheFile))).toEqual(['download-sources.json'])
})

it('does not send a publishable key as a bearer token', async () => {
  configureModelSources({ supabaseUrl: 'https://project.example', anonKey: 'sb_publishable_x' })
  const fetchImpl = vi.fn<Fetch>(answering([]))
  await resolve(fetchImpl)
  expect(fetchImpl.mock.calls[0]?.[1].headers).toEqual({ apikey: 'sb_publishable_x', Accept: 'application/json' })
})
