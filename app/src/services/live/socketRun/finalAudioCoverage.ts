/** Checks whether a service's last timestamp reaches the end of the audio, in which case no more words are expected. */
import { numberOrNull } from './messageFields'

export const FINAL_AUDIO_COVERAGE_SETTLE_MS = 60
const FINAL_AUDIO_COVERAGE_SLACK_MS = 150
const DEFAULT_CAPTURE_TAIL_MS = 300

export interface FinalAudioCoverageResult {
  covers: boolean
  /** Null when a time is unusable. */
  tailGapSeconds: number | null
  toleranceSeconds: number
}

const positive = (value: unknown) => {
  const number = numberOrNull(value)
  return number !== null && number > 0 ? number : null
}

export function pcmDurationSeconds(bytes: number, { sampleRate = 16_000, bytesPerSample = 2 } = {}): number | null {
  return positive(bytes / bytesPerSample / sampleRate)
}

export function finalAudioCoverage({
  audioDurationSeconds,
  latestFinalEndSeconds,
  captureTailMs,
  slackMs = FINAL_AUDIO_COVERAGE_SLACK_MS,
}: {
  audioDurationSeconds?: number | null
  latestFinalEndSeconds?: number | null
  /** The audio recorded after the stop tap, which may hold no speech. */
  captureTailMs?: number | null
  slackMs?: number
}): FinalAudioCoverageResult {
  const toleranceSeconds = (Math.max(captureTailMs ?? DEFAULT_CAPTURE_TAIL_MS, 0) + Math.max(slackMs, 0)) / 1000
  const [audioEnd, textEnd] = [positive(audioDurationSeconds), positive(latestFinalEndSeconds)]
  if (audioEnd === null || textEnd === null) return { covers: false, tailGapSeconds: null, toleranceSeconds }
  const tailGapSeconds = Math.max(audioEnd - textEnd, 0)
  return { covers: tailGapSeconds <= toleranceSeconds, tailGapSeconds, toleranceSeconds }
}

export function latestWordEndSeconds(alternative?: { words?: { end?: number }[] }): number | null {
  const words = Array.isArray(alternative?.words) ? alternative.words : []
  return positive(Math.max(0, ...words.map((word) => numberOrNull(word?.end) ?? 0)))
}

/** The payload of the timing event that reports why, and for how long, a stopped run is still waiting. */
export const describeGrace = (graceMs: number, reason: string, coverage?: FinalAudioCoverageResult) => ({
  graceMs,
  reason,
  tailGapSeconds: coverage?.tailGapSeconds ?? null,
  coverageToleranceSeconds: coverage?.toleranceSeconds ?? null,
})
