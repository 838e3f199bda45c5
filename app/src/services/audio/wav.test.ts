/*
 * Encodes three stereo frames and checks the header fields and samples byte by byte.
 */
import { expect, it } from 'vitest'
import { encodeWav } from './wav'

it('encodes audio as WAV', () => {
  const bytes = Buffer.from(encodeWav([Float32Array.of(1, 0.5, 1.5), Float32Array.of(-1, -0.5, -2)], 48_000))
  expect(bytes.length).toBe(44 + 12)
  // The RIFF size leaves out the first 8 bytes: 44 + 12 - 8 = 48.
  expect([bytes.toString('latin1', 0, 4), bytes.readUInt32LE(4)]).toEqual(['RIFF', 48])
  expect(bytes.toString('latin1', 8, 16)).toBe('WAVEfmt ')
  expect([bytes.readUInt32LE(16), ...[20, 22].map((offset) => bytes.readUInt16LE(offset))]).toEqual([16, 1, 2])
  expect([24, 28].map((offset) => bytes.readUInt32LE(offset))).toEqual([48_000, 192_000])
  expect([32, 34].map((offset) => bytes.readUInt16LE(offset))).toEqual([4, 16])
  expect([bytes.toString('latin1', 36, 40), bytes.readUInt32LE(40)]).toEqual(['data', 12])
  const samples = Array.from({ length: 6 }, (_, index) => bytes.readInt16LE(44 + index * 2))
  // Left and right alternate. 0.5 * 32767 = 16383.5 loses its fraction, and 1.5 and -2 are clamped
  // to the limits.
  expect(samples).toEqual([32767, -32768, 16383, -16384, 32767, -32768])
})
