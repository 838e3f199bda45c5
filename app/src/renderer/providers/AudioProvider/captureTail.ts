import type { LiveAudioEndContext } from '../../../shared/liveTranscription'

const RECENT_MS = 350

interface SpeechActivity {
  /** The speech service hears the user at this moment. */
  providerSpeechActive: boolean
  /** Milliseconds since the epoch. */
  lastMeaningfulActivityAt?: number
  now: number
}

interface CaptureTail extends Required<Pick<LiveAudioEndContext, 'tailMs' | 'tailReason'>> {
  activityAgeMs: number | null
}

/** How long a stopped recording goes on, so that the last word is whole and a silent end costs no time. */
export function chooseCaptureTail({
  providerSpeechActive,
  lastMeaningfulActivityAt,
  now,
}: SpeechActivity): CaptureTail {
  if (providerSpeechActive) return { tailMs: 300, tailReason: 'provider_speech_active', activityAgeMs: 0 }
  if (!lastMeaningfulActivityAt || lastMeaningfulActivityAt > now) {
    return { tailMs: 300, tailReason: 'no_valid_activity_sample', activityAgeMs: null }
  }
  const activityAgeMs = now - lastMeaningfulActivityAt
  return activityAgeMs <= RECENT_MS
    ? { tailMs: 180, tailReason: 'provider_activity_recent', activityAgeMs }
    : { tailMs: 80, tailReason: 'quiet_before_stop', activityAgeMs }
}
