/** The level meter's two sizes: small in the floating button, large for testing a microphone. */
export interface MeterProfile {
  /** From left to right, in pixels. */
  maxHeights: readonly number[]
  minHeight: number
  /** The share of its height that each bar uses, so that the row looks like a waveform and not a block. */
  weights: readonly number[]
  /** The level that fills the meter. */
  fullLevel: number
  gain: number
  /** The share of a rise or fall applied per frame. */
  attack: number
  release: number
  /** Levels below this show as silence. */
  floor: number
  wakesAbove: number
  silentBelow: number
  silentFrames: number
  /** An active bar's minimum opacity, and the amount added at full level. */
  opacity: readonly [number, number]
  /** The meter tracks the room's noise floor and shows only what is above it. */
  gatesNoise: boolean
  barWidth: number
  barGap: number
  barRadius: number
}

export const BUTTON_METER: MeterProfile = {
  maxHeights: [28, 30, 32, 30, 27],
  minHeight: 2,
  weights: [0.86, 1, 0.93, 0.97, 0.84],
  fullLevel: 255,
  gain: 1.45,
  attack: 0.86,
  release: 0.12,
  floor: 0.15,
  wakesAbove: 0.2,
  silentBelow: 0.12,
  silentFrames: 3,
  opacity: [0.8, 0.2],
  gatesNoise: true,
  barWidth: 10,
  barGap: 2,
  barRadius: 2,
}

export const ONBOARDING_METER: MeterProfile = {
  maxHeights: [33, 35, 37, 35, 32],
  minHeight: 4,
  weights: [0.45, 1, 0.75, 0.9, 0.55].map((weight) => 0.9 + 0.1 * weight),
  fullLevel: 100,
  gain: 2,
  attack: 0.95,
  release: 0.05,
  floor: 0.02,
  wakesAbove: 0.05,
  silentBelow: 0.02,
  silentFrames: 8,
  opacity: [0.75, 0.25],
  gatesNoise: false,
  barWidth: 22,
  barGap: 10,
  barRadius: 6,
}
