import { LIVE_AUDIO_INCOMPLETE_CODE, LIVE_CONNECT_TIMEOUT_CODE } from '../../../services/live/liveConnectGuard'
import { readError } from '../../../shared/errors'
import type { LiveProviderId } from '../../../shared/liveTranscription'

/** Whether a recording whose live run failed is transcribed as a whole instead. */
export function shouldFallbackLiveToBatch(provider: LiveProviderId, error: unknown): boolean {
  // Speech that was meant to stay on the device stays there.
  if (provider === 'local') return false
  const { code, message, status } = readError(error)
  const key = (code ?? message ?? '').toLowerCase()
  if (!key || key.includes('cancelled')) return false
  if (key === LIVE_CONNECT_TIMEOUT_CODE || key === LIVE_AUDIO_INCOMPLETE_CODE) return true
  if (key.endsWith('-live-usage-reservation-failed')) return true
  if (provider === 'soniox') return true
  return provider === 'deepgram' && (key.includes('deepgram') || [404, 500, 502].includes(status ?? 0))
}
