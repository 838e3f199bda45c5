/** 0 when it cannot be measured. */
export async function getBlobDurationSeconds(recording: Blob): Promise<number> {
  try {
    return (await decode(recording)).duration
  } catch (error) {
    console.warn('Failed to determine audio duration for blob:', error)
    return 0
  }
}

async function decode(audio: Blob): Promise<AudioBuffer> {
  const context = new AudioContext()
  try {
    // Without this `await`, `finally` would close the context while it is still decoding.
    return await context.decodeAudioData(await audio.arrayBuffer())
  } finally {
    // Not awaited, and a failure is only logged, so closing neither delays nor replaces the
    // result.
    context.close().catch((error) => console.warn('Failed to close an audio context:', error))
  }
}
