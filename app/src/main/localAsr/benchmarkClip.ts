/*
 * Walks the chunks of a WAV file, notes whether the format chunk fits, and returns the bytes of
 * the data chunk as a view of the file's buffer.
 */
import { readFile } from 'node:fs/promises'

/** Returns the samples of a mono 16-bit WAV file at 16,000 Hz, and refuses any other. */
export async function readBenchmarkClip(file: string): Promise<Uint8Array> {
  const wav = await readFile(file)
  let isRightFormat = false
  // The first chunk follows the 12-byte RIFF header, and 8 bytes must remain for its own id and
  // size.
  for (let at = 12; at + 8 <= wav.length; ) {
    const id = wav.toString('ascii', at, at + 4)
    const size = wav.readUInt32LE(at + 4)
    const data = wav.subarray(at + 8, at + 8 + size)
    if (id === 'fmt ') {
      isRightFormat = data.readUInt16LE(2) === 1 && data.readUInt32LE(4) === 16_000 && data.readUInt16LE(14) === 16
    } else if (id === 'data') {
      if (!isRightFormat) throw new Error('Benchmark clip must be mono PCM16 16 kHz.')
      return data
    }
    // Chunks are padded to an even length: one with 5 bytes of content takes 8 + 5 + 1 = 14.
    at += 8 + size + (size % 2)
  }
  throw new Error('Benchmark clip has no data chunk.')
}
