/*
 * Feeds generated tones to the level check, and an undecodable clip to the function around it.
 */
import { expect, test } from 'vitest'
import { analyzeAudioContent, hasSpeech } from './audioAnalysis'

const RATE = 16_000
const tone = (seconds: number, volume: number) =>
  Array.from({ length: seconds * RATE }, (_, index) => volume * Math.sin(index / 10))

// A window is 320 samples, and a tone's level is about 0.7 of its volume. The word fills ten
// windows, 0.2 s; the click touches only two, 0.04 s, which is below 0.1 s however loud it is.
test.each([
  { what: 'one short word', sound: [...tone(1, 0), ...tone(0.2, 0.1), ...tone(1, 0)], speech: true },
  { what: 'a quiet voice', sound: tone(1, 0.02), speech: true },
  { what: 'a click', sound: [...tone(1, 0), ...tone(0.03, 0.9), ...tone(1, 0)], speech: false },
  { what: 'the hiss of a room', sound: tone(3, 0.003), speech: false },
  { what: 'nothing', sound: [], speech: false },
])('$what: speech is $speech', ({ sound, speech }) => {
  expect(hasSpeech(Float32Array.from(sound), RATE)).toBe(speech)
})

test('a clip that cannot be decoded counts as speech', async () => {
  expect(await analyzeAudioContent(new Blob(['no sound']))).toEqual({ hasSpeech: true, durationSeconds: 0 })
})
