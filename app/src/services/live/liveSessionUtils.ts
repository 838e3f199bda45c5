/** Helpers shared by all live clients. */
import type { LivePcmChunk } from '../../shared/liveTranscription'
import { baseLanguage } from '../../shared/text/baseLanguage'
import { normalizeText } from '../../shared/text/phrases'

/** Six seconds: the most audio a run buffers while connecting. */
export const MAX_LIVE_REPLAY_AUDIO_BYTES = 16_000 * 2 * 6

export const createSessionId = (): string =>
  globalThis.crypto?.randomUUID?.() ?? `aa-live-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`

/** Drops the oldest audio beyond the limit. Strings in the queue are control messages and are kept in place. */
export function enqueueBoundedLiveAudio(
  queue: (LivePcmChunk | string)[],
  chunk: LivePcmChunk,
  limit = MAX_LIVE_REPLAY_AUDIO_BYTES,
): { queuedAudioBytes: number; droppedBytes: number } {
  queue.push(chunk)
  const sizeOf = (item: LivePcmChunk | string) => (typeof item === 'string' ? 0 : item.byteLength)
  const total = queue.reduce((sum, item) => sum + sizeOf(item), 0)
  let queuedAudioBytes = total
  while (queuedAudioBytes > limit) {
    const [dropped] = queue.splice(
      queue.findIndex((item) => typeof item !== 'string'),
      1,
    )
    queuedAudioBytes -= sizeOf(dropped as LivePcmChunk)
  }
  return { queuedAudioBytes, droppedBytes: total - queuedAudioBytes }
}

/** For addresses that are logged. */
export function redactToken(address: string): string {
  const url = new URL(address)
  if (!url.searchParams.has('token')) return address
  url.searchParams.set('token', '[redacted]')
  return url.href
}

/** The user's terms, de-duplicated and formatted for a speech service. */
export function distinctTerms(terms: unknown, maxLength: number): string[] {
  const cleaned = (Array.isArray(terms) ? terms : []).map((term) => normalizeText(term))
  return [...new Set(cleaned)].filter(({ length }) => length >= 2 && length <= maxLength)
}

/** Reduces codes such as "de-DE" to "de" and removes duplicates. */
export function distinctLanguages(codes: unknown): string[] {
  const bases = (Array.isArray(codes) ? codes : []).map((code) => baseLanguage(String(code ?? '')))
  return [...new Set(bases)].filter(Boolean)
}
