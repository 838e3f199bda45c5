/** One request to one source, which continues the partial file. */
import { errorMessage } from '../../shared/errors'
import { untilAborted } from '../../utils/untilAborted'
import { isDiskFull } from './disk'
import type { PartialFile } from './partialFile'

export type Fetch = (url: string, init: RequestInit) => Promise<Response>
export type DownloadLog = (level: 'info' | 'warn', message: string, details: object) => void

export class SourceError extends Error {
  constructor(
    message: string,
    /** "retryable": the same source may be tried again. "mismatch": it serves something other than the catalog's file. */
    readonly kind: 'retryable' | 'refused' | 'stalled' | 'mismatch' = 'retryable',
  ) {
    super(message)
  }
}

interface Attempt {
  partial: PartialFile
  sizeBytes: number
  fetchImpl: Fetch
  signal?: AbortSignal
  stallTimeoutMs: number
  onChunk: () => void
}

/** Ends when the body ends, however many bytes it brought. Fails with a `SourceError`, the caller's abort or a full disk. */
export async function fetchInto(url: string, attempt: Attempt): Promise<void> {
  const { partial, signal, stallTimeoutMs } = attempt
  const request = new AbortController()
  const forwardAbort = () => request.abort()
  signal?.addEventListener('abort', forwardAbort)
  const stalled = new SourceError(`no data for ${Math.round(stallTimeoutMs / 1000)} s`, 'stalled')
  const stallTimer = setTimeout(() => request.abort(stalled), stallTimeoutMs)
  try {
    const headers: Record<string, string> = partial.received ? { Range: `bytes=${partial.received}-` } : {}
    const pending = attempt.fetchImpl(url, { headers, signal: request.signal, cache: 'no-store' })
    const body = await acceptResponse(await untilAborted(pending, request.signal), partial)
    await appendBody(body, request.signal, {
      ...attempt,
      onChunk() {
        stallTimer.refresh()
        attempt.onChunk()
      },
    })
  } catch (error) {
    signal?.throwIfAborted()
    if (error instanceof SourceError || isDiskFull(error)) throw error
    throw request.signal.reason === stalled ? stalled : new SourceError(errorMessage(error))
  } finally {
    clearTimeout(stallTimer)
    signal?.removeEventListener('abort', forwardAbort)
    // Closes the connection when the body was not read to its end.
    request.abort()
  }
}

/** Returns the body that continues the partial file, which is emptied when the source cannot resume it. */
async function acceptResponse({ status, ok, body, headers }: Response, partial: PartialFile) {
  const isResuming = partial.received > 0
  if (isResuming && status === 416) {
    await partial.empty()
    throw new SourceError('HTTP 416 on resume; starting over')
  }
  if (!ok || !body) {
    throw new SourceError(`HTTP ${status}`, status === 408 || status === 429 || status >= 500 ? 'retryable' : 'refused')
  }
  if (!isResuming) return body
  if (status !== 206) {
    // The source ignores ranges and sends the whole file.
    await partial.empty()
  } else if (firstByte(headers.get('Content-Range')) !== partial.received) {
    await partial.empty()
    throw new SourceError('unexpected Content-Range on resume; starting over')
  }
  return body
}

const firstByte = (contentRange: string | null) =>
  Number(/^\s*bytes (\d+)-\d+\/(\d+|\*)\s*$/i.exec(contentRange ?? '')?.[1])

async function appendBody(body: ReadableStream<Uint8Array>, signal: AbortSignal, attempt: Attempt): Promise<void> {
  const { partial, sizeBytes } = attempt
  const reader = body.getReader()
  const file = await partial.openForAppending()
  try {
    for (;;) {
      // Not left to the stream: an HTTP client need not fail a read that is waiting when its request is aborted.
      const { value: chunk } = await untilAborted(reader.read(), signal)
      if (!chunk) return
      if (partial.received + chunk.length > sizeBytes) break
      await file.append(chunk)
      attempt.onChunk()
    }
  } finally {
    await file.close()
  }
  await partial.empty()
  throw new SourceError('larger than the catalog size', 'mismatch')
}
