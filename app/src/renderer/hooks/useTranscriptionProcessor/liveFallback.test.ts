/*
 * Checks, case by case, which failed live runs may be sent to batch transcription.
 */
import { expect, it } from 'vitest'
import type { LiveProviderId } from '../../../shared/liveTranscription'
import { shouldFallbackLiveToBatch } from './liveFallback'

// Order matters in some rows. A connection time-out normally allows the fallback, but "local" is
// refused first. For "deepgram" with the code "internal" the status decides: 500 allows it, 403
// does not.
it.each<[boolean, LiveProviderId, object]>([
  [true, 'soniox', { code: 'live-session-not-found' }],
  [true, 'soniox', { message: 'Live transcription session was not started.' }],
  [false, 'soniox', { code: 'soniox-live-cancelled' }],
  [false, 'soniox', {}],
  [false, 'local', { code: 'live-connect-timeout' }],
  [true, 'assemblyai', { code: 'live-audio-incomplete' }],
  [true, 'gladia', { code: 'gladia-live-usage-reservation-failed' }],
  [true, 'gladia', new DOMException('Timed out', 'TimeoutError')],
  [false, 'assemblyai', { code: 'assemblyai-live-timeout' }],
  [true, 'deepgram', { code: 'internal', status: 500 }],
  [false, 'deepgram', { code: 'internal', status: 403 }],
])('returns %s for %s and %o', (expected, provider, error) => {
  expect(shouldFallbackLiveToBatch(provider, error)).toBe(expected)
})
