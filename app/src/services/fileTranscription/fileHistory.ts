/** Transcribed files in History: saving them, and recognising a recording that is already there. */
import type { ProviderMode } from '../../shared/providerMode'
import { getProviderMode } from '../providers'
import { addTranscriptionToHistory, findHistoryEntry, getTranscriptionHistory } from '../settings/historySettings'
import type { FinishedFile } from './queueDeps'
import type { FileRoute } from './queueItem'

const HASH_EDGE_BYTES = 1024 * 1024

export const routeOf = (mode: ProviderMode): FileRoute => (mode === 'bring-your-key' ? 'byok' : mode)
export const currentProvider = (): FileRoute => routeOf(getProviderMode())

/** Size, first and last MiB. History entries store the result, so another rule would no longer match earlier files. */
export async function getSourceHash(file: Blob): Promise<string> {
  const tail = file.size > 2 * HASH_EDGE_BYTES ? file.slice(-HASH_EDGE_BYTES) : ''
  const bytes = await new Blob([String(file.size), file.slice(0, HASH_EDGE_BYTES), tail]).arrayBuffer()
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

/** The newest transcript of this recording that was made on the current route and in the given mode. */
export function findTranscribed(hash: string, { verbatim = false } = {}): { timestamp: number; text: string } | null {
  const provider = currentProvider()
  const entry = getTranscriptionHistory().findLast(
    ({ kind, text, file }) =>
      kind === 'file' &&
      text &&
      file?.sourceHash === hash &&
      file.provider === provider &&
      Boolean(file.verbatim) === verbatim,
  )
  return entry ? { timestamp: entry.timestamp, text: entry.text } : null
}

export const historyText = (timestamp: number): string | null => findHistoryEntry(timestamp)?.text || null

export function saveToHistory({ text, name, durationSeconds, sourceHash, verbatim, provider }: FinishedFile) {
  const timestamp = Date.now()
  try {
    addTranscriptionToHistory({
      text,
      timestamp,
      audioTimestamp: null,
      status: 'completed',
      kind: 'file',
      serviceMode: provider === 'byok' ? 'bring-your-key' : provider,
      file: {
        name,
        provider,
        ...(sourceHash && { sourceHash }),
        ...(verbatim && { verbatim }),
        ...(durationSeconds && { durationSeconds: Math.round(durationSeconds) }),
      },
    })
    return timestamp
  } catch (error) {
    console.warn('Failed to save file transcript to history:', error)
    return null
  }
}
