/** Converts microphone samples to the format that speech services accept. Shared by the audio thread and the page. */

/** Each output sample is the mean of the input samples that it covers. */
export function downsampleBuffer(samples: Float32Array, sourceRate: number, targetRate: number): Float32Array {
  if (sourceRate === targetRate) return samples.slice()
  const ratio = sourceRate / targetRate
  const result = new Float32Array(Math.round(samples.length / ratio))
  let start = 0
  for (let index = 0; index < result.length; index++) {
    const end = Math.min(Math.round((index + 1) * ratio), samples.length)
    let sum = 0
    for (let position = start; position < end; position++) sum += samples[position] as number
    if (end > start) result[index] = sum / (end - start)
    start = end
  }
  return result
}

export function float32ToInt16Buffer(samples: Float32Array): Int16Array<ArrayBuffer> {
  // A plain loop: Int16Array.from takes seconds and a lot of memory for a ten-minute recording.
  const result = new Int16Array(samples.length)
  for (let index = 0; index < samples.length; index++) {
    const clamped = Math.max(-1, Math.min(1, samples[index] as number))
    // The array drops the fraction and stores NaN as 0.
    result[index] = clamped * (clamped < 0 ? 32_768 : 32_767)
  }
  return result
}
