import { LIVE_AUDIO_INCOMPLETE_CODE, LIVE_CONNECT_TIMEOUT_CODE } from '../../../services/live/liveConnectGuard'
import type { LiveProviderId } from '../../../shared/liveTranscription'

/** What a failed request or live run says of itself. */
export interface Failure {
  message?: string
  code?: string
  status?: number
  cause?: unknown
  details?: unknown
}

/** Whether a recording whose live run failed is transcribed as a whole instead. */
export function shouldFallbackLiveToBatch(provider: LiveProviderId, error: unknown): boolean {
  // Speech that was meant to stay on the device stays there.
  if (provider === 'local') return false
  const { code, message, status } = (error ?? {}) as Failure
  const key = String(code || message || '').toLowerCase()
  if (!key || key.includes('cancelled')) return false
  if (key === LIVE_CONNECT_TIMEOUT_CODE || key === LIVE_AUDIO_INCOMPLETE_CODE) return true
  if (provider === 'soniox') return true
  return provider === 'deepgram' && (key.includes('deepgram') || [404, 500, 502].includes(Number(status)))
}
