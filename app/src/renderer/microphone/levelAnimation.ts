/** Animates the bars of a level meter. Times are animation frame timestamps in milliseconds. */
import type { MeterProfile } from './meterProfiles'

export interface Bar {
  height: number
  opacity: number
}

const BAR_COUNT = 5
/**
 * Shared by all voices and by processingBars, so it must not be changed in place. step builds a
 * new array for each sample.
 */
const SILENCE = Array<number>(BAR_COUNT).fill(0)
const SAMPLE_EVERY_MS = 80

const hundredths = (value: number) => Math.round(value * 100) / 100
const limit = (value: number) => Math.max(0, Math.min(1, value))

/** Tracks the input level. The bars show the latest samples, the newest on the right. */
export function createVoice(profile: MeterProfile) {
  const { attack, release, floor, wakesAbove, silentBelow, silentFrames } = profile
  let noise = 0
  let target = 0
  let level = 0
  let isAsleep = true
  let silentFor = 0
  let samples = SILENCE
  let sampledAt = 0

  // Turns a raw level into a target from 0 to 1. With the noise gate, only the part above the gate
  // counts, stretched back to the full range. In the small meter, a raw 40 after quiet input is a
  // share of 0.157; a gate of about 0.054 leaves 0.109, which the curve and the gain raise to
  // 0.225.
  function normaliseLevel(raw: number): number {
    // Written this way round so that NaN counts as silence too.
    if (!(raw > 0)) return 0
    const share = Math.min(raw / profile.fullLevel, 1)
    if (!profile.gatesNoise) return limit(share * profile.gain)
    // Only quiet input counts towards the noise floor.
    if (share <= noise + 0.06) noise = 0.92 * noise + 0.08 * share
    const gate = Math.min(0.55, noise + 0.05)
    const above = Math.max(0, (share - gate) / Math.max(0.0001, 1 - gate))
    return above <= 0.04 ? 0 : limit(above ** 0.84 * profile.gain)
  }

  // Must run once per frame, because attack, release and silentFrames count frames and not
  // milliseconds. Waking needs a target above wakesAbove, while falling asleep needs silentFrames
  // frames in a row below the lower silentBelow, so a target between the two limits does not
  // switch the meter on and off.
  function nextLevel(): number {
    if (isAsleep && target <= wakesAbove) return 0
    isAsleep = false
    silentFor = target < silentBelow ? silentFor + 1 : 0
    if (silentFor >= silentFrames) {
      isAsleep = true
      silentFor = 0
      return 0
    }
    const moved = level + (target - level) * (target >= level ? attack : release)
    // Each step is a share of the remaining distance, so without this jump the level would only
    // creep towards the target.
    const next = Math.abs(moved - target) < 0.01 ? target : moved
    return next < floor ? 0 : next
  }

  return {
    hear(raw: number): void {
      target = normaliseLevel(raw)
    },
    step(now: number): number {
      level = nextLevel()
      if (now - sampledAt >= SAMPLE_EVERY_MS) {
        sampledAt = now
        samples = [...samples.slice(1), level]
      }
      return level
    },
    bars: (maxHeightMultiplier: number): Bar[] =>
      samples.map((sample, index) => ({
        height: barHeightForLevel(profile, index, sample, maxHeightMultiplier),
        opacity: soundingOpacity(profile, index, sample),
      })),
  }
}

export function barHeightForLevel(
  profile: MeterProfile,
  index: number,
  level: number,
  maxHeightMultiplier = 1,
): number {
  const { minHeight, maxHeights, weights } = profile
  const top = (maxHeights[index] ?? 0) * maxHeightMultiplier * (weights[index] ?? 1)
  // Level 0 gives minHeight and level 1 the bar's own top. At half level the small meter's first
  // bar is 2 + (24.08 - 2) * 0.5 = 13.04 high.
  return hundredths(minHeight + (top - minHeight) * Math.max(0, level))
}

/** Older samples, on the left, are fainter. */
function soundingOpacity({ opacity: [quietest, more] }: MeterProfile, index: number, level: number): number {
  const age = 0.55 + (index / (BAR_COUNT - 1)) * 0.45
  return age * (level > 0 ? quietest + more * level : 0.3)
}

const DIM = 0.25
const LIT = 0.85

/** The bars light up one after another, stay lit for a moment and fade together. */
export function processingBars({ minHeight }: MeterProfile, now: number): Bar[] {
  const time = now % 1500
  const glow = (index: number) => {
    // Each bar starts 160 ms after the one before and takes 160 ms to light up. The bar at index 2
    // starts at 320 ms, so at 400 ms it is halfway, at 0.55.
    if (time < 1000) return DIM + (LIT - DIM) * limit((time / 1000 - 0.16 * index) / 0.16)
    // The fade ends at DIM after 1500 ms, where the next cycle begins, so the loop has no jump.
    return time < 1200 ? LIT : LIT - ((time - 1200) / 300) * (LIT - DIM)
  }
  return SILENCE.map((_, index) => ({ height: minHeight, opacity: hundredths(glow(index)) }))
}

const WAITING_HEIGHTS = [4, 7, 10, 8, 5]

/** A slow wave of brightness from left to right. */
export const waitingBars = (now: number, maxHeightMultiplier: number): Bar[] =>
  WAITING_HEIGHTS.map((height, index) => ({
    height: height * maxHeightMultiplier,
    opacity: 0.4 + 0.5 * Math.max(0, Math.cos((now / 1000) * 2.5 - 0.6 * index)) ** 3,
  }))
