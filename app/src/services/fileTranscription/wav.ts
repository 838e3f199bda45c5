import { encodeWavChunk } from '../whisperClient/audioConversion'

export function encodeMonoWav(samples: Float32Array, sampleRate: number): ArrayBuffer {
  const { length } = samples
  const getChannelData = () => samples as Float32Array<ArrayBuffer>
  return encodeWavChunk({ numberOfChannels: 1, sampleRate, length, getChannelData }, 0, length)
}
