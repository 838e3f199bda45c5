/** Splits an audio or video file into WAV files small enough to upload. */
import { type AudioBlock, decodeInBlocks } from '../audio/decodeInBlocks'
import { encodeWav, HEADER_BYTES, SAMPLE_BYTES } from '../audio/wav'

const MAX_CHUNK_BYTES = 20 * 1024 * 1024
/** OpenAI refuses anything shorter. */
const SHORTEST_SECONDS = 0.1

export interface WavChunk {
  file: File
  durationSeconds: number
}

/** The chunks keep every channel, at the audio device's rate. */
export async function convertFileToWavChunks(file: File, signal?: AbortSignal): Promise<WavChunk[]> {
  const baseName = file.name.replace(/\.[^./]+$/, '') || 'audio'
  const sampleRate = deviceSampleRate()
  return decodeInBlocks(file, { sampleRate, signal }, async (blocks) => {
    const chunks: WavChunk[] = []
    for await (const { channels, length } of cutToChunkSize(blocks)) {
      // What is left after the last full chunk must not fail the whole file.
      if (chunks.length && length < SHORTEST_SECONDS * sampleRate) continue
      const bytes = encodeWav(
        channels.map((samples) => samples.subarray(0, length)),
        sampleRate,
      )
      const name = `${baseName}-${chunks.length + 1}.wav`
      chunks.push({ file: new File([bytes], name, { type: 'audio/wav' }), durationSeconds: length / sampleRate })
    }
    return chunks
  })
}

function deviceSampleRate(): number {
  const context = new AudioContext()
  context.close().catch((error) => console.warn('Failed to close an audio context:', error))
  return context.sampleRate
}

/** Every chunk is yielded in the same buffers, of which the first `length` frames are valid. */
async function* cutToChunkSize(blocks: AsyncIterable<AudioBlock> | AudioBlock[]) {
  let channels: AudioBlock = []
  let capacity = 0
  let length = 0
  for await (const block of blocks) {
    if (block.length !== channels.length) {
      if (length > 0) yield { channels, length }
      capacity = Math.floor((MAX_CHUNK_BYTES - HEADER_BYTES) / (block.length * SAMPLE_BYTES))
      channels = block.map(() => new Float32Array(capacity))
      length = 0
    }
    const frames = block[0]?.length ?? 0
    for (let start = 0; start < frames; ) {
      const end = Math.min(frames, start + capacity - length)
      for (const [index, samples] of block.entries()) channels[index]?.set(samples.subarray(start, end), length)
      length += end - start
      start = end
      if (length < capacity) continue
      yield { channels, length }
      length = 0
    }
  }
  if (length > 0) yield { channels, length }
}
