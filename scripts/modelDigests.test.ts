/*
 * Tests `pinModels` on a temporary digests file, with a fetch function that never uses the
 * network. Before each test the file gets every id of the committed file with an empty digest, so
 * the results do not depend on which models are already pinned. The tests then compare the file,
 * the returned lists and the requests made.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import committed from '../app/src/main/modelDownload/modelDigests.json'
import { pinModels } from './modelDigests'

const [A, B, C] = ['a', 'b', 'c'].map((digit) => digit.repeat(64))
const RELEASES = 'https://api.github.com/repos/k2-fsa/sherpa-onnx/releases'
const archive = (chunk: string) => `sherpa-onnx-nemotron-3.5-asr-streaming-0.6b-${chunk}-int8-2026-06-11.tar.bz2`
const tree = (repository: string) => `https://huggingface.co/api/models/${repository}/tree/main`
const unpinned = Object.fromEntries(Object.keys(committed).map((id) => [id, '']))

let file: string
const stored = () => JSON.parse(readFileSync(file, 'utf8'))

beforeEach(() => {
  file = join(mkdtempSync(join(tmpdir(), 'digests-')), 'digests.json')
  writeFileSync(file, JSON.stringify(unpinned))
})
// The parent of `file` is the folder that `beforeEach` created.
afterEach(() => rmSync(join(file, '..'), { recursive: true }))

it('accepts a digest only if the published size matches the catalog, and explains the ones it skipped', async () => {
  // The release's own record lists only the 1120 ms archive, so the 560 ms one has to be found in
  // the pages. Page 1 has exactly 100 entries and therefore counts as full, which leads to page 2.
  // The 1120 ms archive has the right size, so it gets past the size check and fails for its null
  // digest.
  const published: Record<string, unknown> = {
    [`${RELEASES}/tags/asr-models`]: { id: 7, assets: [{ name: archive('1120ms'), size: 475_276_334, digest: null }] },
    [`${RELEASES}/7/assets?per_page=100&page=1`]: Array(100).fill({ name: 'other.tar.bz2' }),
    [`${RELEASES}/7/assets?per_page=100&page=2`]: [
      { name: archive('560ms'), size: 475_271_763, digest: `sha256:${A}` },
    ],
    [tree('Qwen/Qwen2.5-1.5B-Instruct-GGUF')]: [
      { path: 'README.md' },
      { path: 'qwen2.5-1.5b-instruct-q4_k_m.gguf', lfs: { oid: B, size: 1_117_320_736 } },
    ],
    [tree('Qwen/Qwen3-4B-GGUF')]: [{ path: 'Qwen3-4B-Q4_K_M.gguf', lfs: { oid: C, size: 5 } }],
    [tree('unsloth/Qwen3.5-2B-GGUF')]: [],
  }
  // An address without an entry answers 401. That is how the one model that is not in the table
  // gets its HTTP problem.
  const fetchImpl: typeof fetch = async (address) =>
    String(address) in published ? Response.json(published[String(address)]) : new Response('', { status: 401 })

  const { problems } = await pinModels({ file, fetchImpl })

  // Comparing the whole file also shows that the four models with problems kept their empty
  // digests.
  expect(stored()).toEqual({ ...unpinned, 'nemotron-3.5-streaming-560ms-int8': A, 'qwen2.5-1.5b-instruct-q4km': B })
  expect(problems).toEqual([
    'gemma-4-e2b-it-qat-q4: huggingface.co returned HTTP 401',
    'nemotron-3.5-streaming-1120ms-int8: the publisher gives no SHA-256 digest for the file',
    'qwen3-4b-q4km: the published file has 5 bytes, but the catalog expects 2497280256',
    'qwen3.5-2b-q4km: the publisher does not list the file',
  ])
})

// All six models fail here. An unchanged modification time shows that the file was not even
// rewritten with the same content.
it('leaves the file untouched when offline, so that nothing is rebuilt', async () => {
  const changedAt = statSync(file).mtimeMs
  const { pinned, problems } = await pinModels({ file, fetchImpl: () => Promise.reject(new TypeError('fetch failed')) })
  expect([pinned.length, problems.length]).toEqual([0, 6])
  expect(statSync(file).mtimeMs).toBe(changedAt)
})

// With a digest for every id nothing is left to look up, so even the first request would be a
// mistake.
it('makes no requests once every model is pinned', async () => {
  writeFileSync(file, JSON.stringify(Object.fromEntries(Object.keys(committed).map((id) => [id, A]))))
  const fetchImpl = vi.fn<typeof fetch>()
  expect(await pinModels({ file, fetchImpl })).toEqual({ pinned: [], problems: [] })
  expect(fetchImpl).not.toHaveBeenCalled()
})
