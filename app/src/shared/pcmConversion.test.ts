/*
 * Pins the exact numbers that resampling and the 16-bit conversion produce, including uneven
 * ratios and input out of range.
 */
import { expect, test } from 'vitest'
import { downsampleBuffer, float32ToInt16Buffer } from './pcmConversion'

const ramp = (length: number) => Float32Array.from({ length }, (_, index) => index)

test.each([
  { rate: 48_000, length: 1365, first: [1, 4, 7] },
  { rate: 44_100, length: 1486, first: [1, 4, 6.5] },
  { rate: 16_000, length: 4096, first: [0, 1, 2] },
])('resamples a chunk from $rate Hz to 16,000 Hz', ({ rate, length, first }) => {
  // At 44,100 Hz the ratio is 2.75625, so the first groups end at 3, 6 and 8, and the third
  // averages only 6 and 7.
  const samples = downsampleBuffer(ramp(4096), rate, 16_000)
  expect(samples).toHaveLength(length)
  expect([...samples.subarray(0, 3)]).toEqual(first)
})

test('pads with silence where the source has fewer samples', () => {
  expect([...downsampleBuffer(Float32Array.of(0.5, 0.25), 8000, 16_000)]).toEqual([0.5, 0, 0.25, 0])
})

test('converts samples to 16 bits', () => {
  const samples = Float32Array.of(-1, 1, 1.5, -7, 0.5, -0.5, -0.25, Number.NaN)
  // Negative samples scale by 32,768 and positive ones by 32,767, so 0.5 gives 16,383.5 and loses
  // its fraction.
  expect([...float32ToInt16Buffer(samples)]).toEqual([-32_768, 32_767, 32_767, -32_768, 16_383, -16_384, -8192, 0])
})
