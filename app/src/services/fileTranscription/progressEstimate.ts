/** Nothing reports how far a part has come, so its progress is estimated from the time it has been running. */

const BASE_SECONDS = 3
const SECONDS_PER_AUDIO_SECOND = 0.025
/** Reached at the expected time. */
const LINEAR_SHARE = 0.85
/** Approached, but never reached, by a part that takes longer. */
const MAX_SHARE = 0.95
const MIN_SPEED = 0.25
const MAX_SPEED = 4

export interface PartProgress {
  /** The audio length of each part. */
  partSeconds?: number[]
  doneParts?: boolean[]
  /** When the part in flight was sent, on the `performance.now` clock; null between parts. */
  partStartedAt?: number | null
  /** Above 1 when this run's parts took longer than expected. */
  speed?: number
}

export interface TimedPart {
  tookSeconds: number
  audioSeconds: number
}

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0)

const expectedPartSeconds = (audioSeconds: number): number =>
  BASE_SECONDS + SECONDS_PER_AUDIO_SECOND * Math.max(0, audioSeconds)

function partFraction(elapsedSeconds: number, expectedSeconds: number): number {
  if (!(elapsedSeconds > 0 && expectedSeconds > 0)) return 0
  const ratio = elapsedSeconds / expectedSeconds
  return ratio <= 1 ? LINEAR_SHARE * ratio : LINEAR_SHARE + (MAX_SHARE - LINEAR_SHARE) * (1 - Math.exp(1 - ratio))
}

export function estimateFileProgress(
  { partSeconds = [], doneParts = [], partStartedAt, speed = 1 }: PartProgress,
  now = performance.now(),
): { fraction: number; remainingSeconds: number | null } {
  const total = sum(partSeconds)
  if (!(total > 0)) return { fraction: 0, remainingSeconds: null }
  const [current, ...later] = partSeconds.filter((_, index) => !doneParts[index])
  if (current === undefined) return { fraction: 1, remainingSeconds: 0 }

  const done = sum(partSeconds.filter((_, index) => doneParts[index]))
  const elapsed = partStartedAt ? Math.max(0, (now - partStartedAt) / 1000) : 0
  const expected = expectedPartSeconds(current) * speed
  return {
    fraction: Math.min(1, (done + partFraction(elapsed, expected) * current) / total),
    remainingSeconds: Math.max(1, expected - elapsed) + sum(later.map(expectedPartSeconds)) * speed,
  }
}

export function measuredSpeed(parts: TimedPart[]): number {
  const timed = parts.filter(({ tookSeconds, audioSeconds }) => tookSeconds > 0 && audioSeconds > 0)
  if (!timed.length) return 1
  const took = sum(timed.map(({ tookSeconds }) => tookSeconds))
  const expected = sum(timed.map(({ audioSeconds }) => expectedPartSeconds(audioSeconds)))
  return Math.min(MAX_SPEED, Math.max(MIN_SPEED, took / expected))
}
