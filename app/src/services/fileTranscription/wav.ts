/*
 * Encodes channels of samples as WAV by passing the chunk encoder an object shaped like an audio
 * buffer, whose length is that of the first channel.
 */
import { encodeWavChunk } from '../whisperClient/audioConversion'

export function encodeWav(channels: Float32Array[], sampleRate: number): ArrayBuffer {
  const length = channels[0]?.length ?? 0
  const getChannelData = (index: number) => channels[index] as Float32Array<ArrayBuffer>
  return encodeWavChunk({ numberOfChannels: channels.length, sampleRate, length, getChannelData }, 0, length)
}

export const encodeMonoWav = (samples: Float32Array, sampleRate: number): ArrayBuffer =>
  encodeWav([samples], sampleRate)
