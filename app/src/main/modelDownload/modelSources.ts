/**
 * The addresses to try for a model. The backend's table can add, reorder or disable them without a release. It can neither
 * change which bytes are accepted nor name a host that Local mode would block.
 */

import { mkdir, readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { isJsonObject } from '../../shared/appData'
import { errorMessage } from '../../shared/errors'
import { createTurns } from '../../utils/inTurn'
import { untilAborted } from '../../utils/untilAborted'
import { evaluateLocalModeRequest } from '../localMode/localNetworkPolicy'
import { replaceFile } from '../storage/writeFileAtomically'
import { getBackend } from './backend'
import type { DownloadLog, Fetch } from './downloadAttempt'

export interface SourceRow {
  url: string
  /** Lower comes first. */
  priority: number
  enabled: boolean
}

interface SourceOptions {
  fetchImpl: Fetch
  cacheFile: string
  log: DownloadLog
  signal?: AbortSignal
}

const REMOTE_TIMEOUT_MS = 8000

// Every write replaces the whole file, so two downloads that start together must not both begin from the old content.
const cacheWrites = createTurns()

const isAcceptableSourceUrl = (address: string): boolean =>
  URL.parse(address)?.protocol === 'https:' && evaluateLocalModeRequest(address).allowed

export function mergeSourceUrls(builtIn: readonly string[], rows: readonly SourceRow[] = []): string[] {
  const disabled = new Set(rows.filter((row) => !row.enabled).map((row) => row.url))
  const remote = rows
    .filter((row) => row.enabled && isAcceptableSourceUrl(row.url))
    .sort((one, other) => one.priority - other.priority)
    .map((row) => row.url)
  const merged = [...new Set([...remote, ...builtIn])].filter((url) => !disabled.has(url))
  return merged.length ? merged : [...builtIn]
}

/** Never fails: without the table it uses the rows that were read last, and without those the built-in addresses. */
export async function resolveModelSourceUrls(
  modelId: string,
  builtIn: readonly string[],
  options: SourceOptions,
): Promise<string[]> {
  const { cacheFile, log } = options
  let rows: SourceRow[]
  try {
    rows = await fetchRows(modelId, options)
    await cacheWrites
      .inTurn(() => writeCache(cacheFile, modelId, rows))
      .catch((error) => log('warn', 'model source cache not written', { message: errorMessage(error) }))
  } catch (error) {
    const cached = (await readCache(cacheFile))[modelId]
    rows = isJsonObject(cached) ? validRows(cached.rows) : []
    log('warn', 'model sources table unavailable; using cached or built-in sources', {
      message: errorMessage(error),
      cachedRows: rows.length,
    })
  }
  return mergeSourceUrls(builtIn, rows)
}

async function fetchRows(modelId: string, { fetchImpl, signal }: SourceOptions): Promise<SourceRow[]> {
  const { address, anonKey } = getBackend()
  if (!address || !anonKey) throw new Error('model sources are not configured')
  const query = `select=url,priority,enabled&model_id=eq.${encodeURIComponent(modelId)}`
  const headers: Record<string, string> = { apikey: anonKey, Accept: 'application/json' }
  // A publishable key is not a token, and the backend refuses it as a bearer.
  if (!anonKey.startsWith('sb_publishable_')) headers.Authorization = `Bearer ${anonKey}`

  async function read(signal: AbortSignal): Promise<unknown> {
    const response = await fetchImpl(`${address}/rest/v1/model_download_sources?${query}`, { headers, signal })
    if (!response.ok) throw new Error(`HTTP ${response.status}`)
    return response.json()
  }
  const timeout = AbortSignal.timeout(REMOTE_TIMEOUT_MS)
  const rows = await untilAborted(untilAborted(read(timeout), timeout), signal ?? timeout)
  if (!Array.isArray(rows)) throw new Error('unexpected response')
  return validRows(rows)
}

function validRows(rows: unknown): SourceRow[] {
  if (!Array.isArray(rows)) return []
  return rows
    .filter((row) => typeof row?.url === 'string' && Number.isFinite(row.priority) && typeof row.enabled === 'boolean')
    .map(({ url, priority, enabled }) => ({ url, priority, enabled }))
}

async function readCache(file: string): Promise<Record<string, unknown>> {
  try {
    const cache = JSON.parse(await readFile(file, 'utf8'))
    return isJsonObject(cache) ? cache : {}
  } catch {
    return {}
  }
}

async function writeCache(file: string, modelId: string, rows: SourceRow[]): Promise<void> {
  const cache = { ...(await readCache(file)), [modelId]: { rows, fetchedAt: new Date().toISOString() } }
  await mkdir(path.dirname(file), { recursive: true })
  await replaceFile(file, (temporary) => writeFile(temporary, JSON.stringify(cache)))
}
