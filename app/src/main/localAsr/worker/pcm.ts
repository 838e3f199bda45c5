import { readFileSync } from 'node:fs'

export const SAMPLE_RATE = 16_000

/** Through a `DataView`, because the bytes can arrive at an odd offset, where a 16-bit view cannot begin. */
export function toSamples(pcm: Uint8Array): Float32Array {
  if (pcm.length % 2) throw new Error('Audio must consist of whole 16-bit samples.')
  const view = new DataView(pcm.buffer, pcm.byteOffset, pcm.byteLength)
  const samples = new Float32Array(pcm.length / 2)
  for (let index = 0; index < samples.length; index++) samples[index] = view.getInt16(index * 2, true) / 32768
  return samples
}

export function readPcm16Wav(file: string): Uint8Array {
  const wav = readFileSync(file)
  let isRightFormat = false
  for (let at = 12; at + 8 <= wav.length; ) {
    const id = wav.toString('ascii', at, at + 4)
    const size = wav.readUInt32LE(at + 4)
    const data = wav.subarray(at + 8, at + 8 + size)
    if (id === 'fmt ') {
      isRightFormat = data.readUInt16LE(2) === 1 && data.readUInt32LE(4) === SAMPLE_RATE && data.readUInt16LE(14) === 16
    } else if (id === 'data') {
      if (!isRightFormat) throw new Error('Benchmark clip must be mono PCM16 16 kHz.')
      return data
    }
    at += 8 + size + (size % 2)
  }
  throw new Error('Benchmark clip has no data chunk.')
}
