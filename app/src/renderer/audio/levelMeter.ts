/** Measures the input level from 0 to 255, for the floating button's meter and for detecting speech. */

/** A level above it counts as speech. */
const SPEECH_THRESHOLD = 9

/** Levels reach the meter through the main process, so they are throttled. */
const SENDING = {
  speech: { everyMs: 24, atJump: 3 },
  silence: { everyMs: 120, atJump: 12 },
}
const ACTIVITY_EVERY_MS = 250
/** Caps what one reading adds to the speech time, in case the page was stalled. */
const LONGEST_STEP_MS = 100

export interface SpeechActivity {
  detectedAt: number
  source: 'local-analyser'
}

export type LevelMeter = ReturnType<typeof createLevelMeter>

export function createLevelMeter(
  sendLevel: (level: number) => void,
  onSpeechActivity?: (activity: SpeechActivity) => void,
) {
  const stats = { peak: 0, speechMs: 0 }
  let lastReadAt: number | undefined
  let lastSent = { at: 0, level: 0 }
  let lastActivityAt = Number.NEGATIVE_INFINITY

  return {
    stats,
    isSilent: () => stats.peak <= SPEECH_THRESHOLD,
    /** Takes the magnitude of each frequency bin, lowest first. */
    read(frequencies: Uint8Array, now: number) {
      const level = measureLevel(frequencies)
      const isSpeech = level > SPEECH_THRESHOLD
      stats.peak = Math.max(stats.peak, level)
      if (isSpeech && lastReadAt !== undefined) stats.speechMs += Math.min(now - lastReadAt, LONGEST_STEP_MS)
      lastReadAt = now

      const { everyMs, atJump } = isSpeech ? SENDING.speech : SENDING.silence
      if (now - lastSent.at >= everyMs || Math.abs(level - lastSent.level) >= atJump) {
        sendLevel(level)
        lastSent = { at: now, level }
      }
      if (isSpeech && now - lastActivityAt >= ACTIVITY_EVERY_MS) {
        lastActivityAt = now
        onSpeechActivity?.({ detectedAt: Date.now(), source: 'local-analyser' })
      }
    },
  }
}

/** Speech is in the lower frequencies. The mean tracks the voice, and the peak makes the meter responsive. */
export function measureLevel(frequencies: Uint8Array): number {
  const voice = frequencies.subarray(0, Math.max(8, Math.min(32, Math.floor(0.3 * frequencies.length))))
  const mean = voice.reduce((sum, strength) => sum + strength, 0) / voice.length
  return Math.round(Math.min(255, 0.82 * mean + 0.18 * Math.max(...voice)))
}
