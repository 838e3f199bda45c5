/*
 * Checks the level meter's arithmetic frame by frame, with timestamps passed in and no real clock.
 * Raw levels go into a voice and the smoothed level is read back after each frame; the other tests
 * look at the bars built from samples and at the processing animation. The expected numbers depend
 * on the two meter profiles, so changing a profile changes them.
 */
import { expect, it } from 'vitest'
import { barHeightForLevel, createVoice, processingBars } from './levelAnimation'
import { BUTTON_METER, ONBOARDING_METER } from './meterProfiles'

const rounded = (values: number[]) => values.map((value) => Number(value.toFixed(3)))

/** Returns the displayed level for each frame. */
function shown(profile: typeof BUTTON_METER, levels: number[]) {
  const voice = createVoice(profile)
  return rounded(
    levels.map((level, index) => {
      voice.hear(level)
      return voice.step(index * 16)
    }),
  )
}

// For a raw 255 the target is 1 and the small meter's attack is 0.86: the frames give 0.86, then
// 0.86 + 0.14 * 0.86 = 0.98, and then 1, because the rest is below 0.01.
it.each([
  ['a full level at once', BUTTON_METER, [255, 255, 255], [0.86, 0.98, 1]],
  ['nothing for room noise', BUTTON_METER, [12, 30, 40], [0, 0, 0.194]],
  ['a fading level, and then silence', BUTTON_METER, [80, 80, 0, 0, 0, 0], [0.425, 0.494, 0.435, 0.383, 0, 0]],
  ['half the level as full in the large size', ONBOARDING_METER, [50, 50], [0.95, 1]],
  ['nothing for an invalid level', BUTTON_METER, [Number.NaN, -4], [0, 0]],
])('shows %s', (_, profile, levels, expected) => {
  expect(shown(profile, levels)).toEqual(expected)
})

it('scrolls the levels from right to left', () => {
  const voice = createVoice(BUTTON_METER)
  voice.hear(255)
  voice.step(80)
  voice.hear(0)
  // Samples are taken at 80, 160 and 240 ms. Three silent frames bring the level to 0 before 160,
  // so the loud sample ends up two places from the right.
  for (let now = 96; now <= 240; now += 16) voice.step(now)
  const heights = voice.bars(1).map(({ height }) => height > 2)
  expect(heights).toEqual([false, false, true, false, false])
})

it('gives each bar its own maximum height', () => {
  const tops = (profile: typeof BUTTON_METER, multiplier?: number) =>
    profile.maxHeights.map((_, index) => barHeightForLevel(profile, index, 1, multiplier))
  expect(tops(BUTTON_METER)).toEqual([24.08, 30, 29.76, 29.1, 22.68])
  expect(tops(ONBOARDING_METER, 2.2)).toEqual([68.61, 77, 79.37, 76.23, 67.23])
})

it.each([
  [400, [0.85, 0.85, 0.55, 0.25, 0.25]],
  [1100, [0.85, 0.85, 0.85, 0.85, 0.85]],
  [1300, [0.65, 0.65, 0.65, 0.65, 0.65]],
])('lights the bars in turn during processing: after %d ms', (now, opacities) => {
  expect(processingBars(BUTTON_METER, now).map(({ opacity }) => opacity)).toEqual(opacities)
})
