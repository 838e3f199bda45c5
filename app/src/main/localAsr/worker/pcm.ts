export const SAMPLE_RATE = 16_000

/** Through a `DataView`, because the bytes can arrive at an odd offset, where a 16-bit view cannot begin. */
export function toSamples(pcm: Uint8Array): Float32Array {
  if (pcm.length % 2) throw new Error('Audio must consist of whole 16-bit samples.')
  const view = new DataView(pcm.buffer, pcm.byteOffset, pcm.byteLength)
  const samples = new Float32Array(pcm.length / 2)
  for (let index = 0; index < samples.length; index++) samples[index] = view.getInt16(index * 2, true) / 32768
  return samples
}
