import { LIVE_AUDIO_INCOMPLETE_CODE, LIVE_CONNECT_TIMEOUT_CODE } from '../../../services/live/liveConnectGuard'
import { readError } from '../../../shared/errors'
import type { LiveProviderId } from '../../../shared/liveTranscription'

/** Whether to fall back to batch transcription after a live run failed. */
export function shouldFallbackLiveToBatch(provider: LiveProviderId, error: unknown): boolean {
  // Audio recorded in Local mode must never be uploaded.
  if (provider === 'local') return false
  const { name, code, message, status } = readError(error)
  const key = (code ?? message ?? '').toLowerCase()
  if (!key || key.includes('cancelled')) return false
  if (key === LIVE_CONNECT_TIMEOUT_CODE || key === LIVE_AUDIO_INCOMPLETE_CODE) return true
  if (name === 'TimeoutError') return true
  if (key.endsWith('-live-usage-reservation-failed')) return true
  if (provider === 'soniox') return true
  return provider === 'deepgram' && (key.includes('deepgram') || [404, 500, 502].includes(status ?? 0))
}
