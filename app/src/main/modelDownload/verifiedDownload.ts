/**
 * Downloads one file from the first source that serves it whole. All sources serve the same bytes, so a download begun on one
 * is continued on the next, and after a network failure the partial file stays for the next try.
 */
import { setTimeout as delay } from 'node:timers/promises'
import type { DownloadProgress } from '../../shared/localModels'
import { type DownloadLog, type Fetch, fetchInto, SourceError } from './downloadAttempt'
import { downloadError } from './downloadError'
import { readPartial } from './partialFile'

const DOWNLOAD_DEFAULTS = {
  stallTimeoutMs: 30_000,
  /** Failed attempts in a row, none of which got further than before, after which a source is abandoned. */
  attemptsPerSource: 3,
  retryDelayMs: 2000,
}

const PROGRESS_INTERVAL_MS = 200
const REPORTED_FAILURES = 6

export interface VerifiedDownload extends Partial<typeof DOWNLOAD_DEFAULTS> {
  urls: readonly string[]
  /** The partial file. It holds exactly the catalog's file when the download succeeds. */
  destination: string
  sizeBytes: number
  sha256: string
  fetchImpl: Fetch
  signal?: AbortSignal
  onProgress: (progress: DownloadProgress) => void
  log: DownloadLog
}

export const hostOf = (url: string): string => URL.parse(url)?.host ?? 'invalid-url'

/** Returns the source that completed the file. A full disk ends the download at once, with the system's error. */
export async function downloadVerifiedFile(download: VerifiedDownload): Promise<{ url: string }> {
  const settings = { ...DOWNLOAD_DEFAULTS, ...download }
  const { urls, sizeBytes, signal, log } = settings
  if (!urls.length) throw new Error('No download source for this model.')
  signal?.throwIfAborted()
  const partial = await readPartial(download.destination, sizeBytes, signal)
  const failures: { host: string; error: SourceError }[] = []
  let reportedAt = 0

  function report(phase: DownloadProgress['phase']): void {
    reportedAt = performance.now()
    download.onProgress({ phase, receivedBytes: partial.received, totalBytes: sizeBytes })
  }

  function onChunk(): void {
    if (performance.now() - reportedAt >= PROGRESS_INTERVAL_MS) report('downloading')
  }

  /** Returns whether the source sent its whole response. */
  async function fetchFrom(url: string): Promise<boolean> {
    const host = hostOf(url)
    let highWater = partial.received
    for (let fruitless = 0; ; ) {
      signal?.throwIfAborted()
      try {
        if (partial.received < sizeBytes) await fetchInto(url, { ...settings, partial, onChunk })
        return true
      } catch (error) {
        if (!(error instanceof SourceError)) throw error
        failures.push({ host, error })
        log('warn', 'model download attempt failed', { host, message: error.message, received: partial.received })
        fruitless = partial.received > highWater ? 0 : fruitless + 1
        highWater = Math.max(highWater, partial.received)
        if (error.kind !== 'retryable' || fruitless >= settings.attemptsPerSource) return false
      }
      // An abort ends the pause, and the next round throws its reason.
      await delay(settings.retryDelayMs, undefined, { signal }).catch(() => {})
    }
  }

  report('downloading')
  for (const url of urls) {
    if (!(await fetchFrom(url))) continue
    report('verifying')
    signal?.throwIfAborted()
    if (partial.received === sizeBytes && partial.digest() === download.sha256) return { url }
    failures.push({ host: hostOf(url), error: new SourceError('checksum or size mismatch', 'mismatch') })
    log('warn', 'model source served bytes that do not match the catalog', { host: hostOf(url) })
    await partial.empty()
  }

  const detail = failures
    .slice(-REPORTED_FAILURES)
    .map(({ host, error }) => `${host}: ${error.message}`)
    .join('; ')
  throw failures.at(-1)?.error.kind === 'mismatch'
    ? downloadError('mismatch', `checksum or size mismatch on every source; the download was discarded (${detail}).`)
    : downloadError(
        'network',
        `download failed on every source; ${partial.received} bytes kept for resume (${detail}).`,
      )
}
