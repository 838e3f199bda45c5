/** Sound for tests that measure levels, as 16 kHz mono samples. */

const RATE = 16_000

/** Alternating seconds of a 200 Hz tone and of silence: `sound(5, 1, 5)` has a one-second pause. */
export function sound(...seconds: number[]): Float32Array {
  const lengths = seconds.map((length) => Math.round(length * RATE))
  const samples = new Float32Array(lengths.reduce((total, length) => total + length, 0))
  let start = 0
  for (const [index, length] of lengths.entries()) {
    if (index % 2 === 0) {
      for (let at = start; at < start + length; at++) samples[at] = 0.3 * Math.sin((2 * Math.PI * (at % 80)) / 80)
    }
    start += length
  }
  return samples
}
