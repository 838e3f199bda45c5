import type { LiveAudioEndContext } from '../../../shared/liveTranscription'

const RECENT_MS = 350

interface SpeechActivity {
  /** The provider is currently detecting speech. */
  providerSpeechActive: boolean
  /** On the `performance.now` clock, like `now`. */
  lastMeaningfulActivityAt?: number
  now: number
}

interface CaptureTail extends Required<Pick<LiveAudioEndContext, 'tailMs' | 'tailReason'>> {
  activityAgeMs: number | null
}

/** How long to keep recording after the stop: long enough to finish the last word, short if the user was already silent. */
export function chooseCaptureTail({
  providerSpeechActive,
  lastMeaningfulActivityAt,
  now,
}: SpeechActivity): CaptureTail {
  if (providerSpeechActive) return { tailMs: 300, tailReason: 'provider_speech_active', activityAgeMs: 0 }
  if (!lastMeaningfulActivityAt || lastMeaningfulActivityAt > now) {
    return { tailMs: 300, tailReason: 'no_valid_activity_sample', activityAgeMs: null }
  }
  const activityAgeMs = Math.round(now - lastMeaningfulActivityAt)
  return activityAgeMs <= RECENT_MS
    ? { tailMs: 180, tailReason: 'provider_activity_recent', activityAgeMs }
    : { tailMs: 80, tailReason: 'quiet_before_stop', activityAgeMs }
}
