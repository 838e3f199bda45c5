/** Reads an audio or video file as 16 kHz mono samples. */
import { createError, readError } from '../../shared/errors'
import { concat } from '../../utils/concat'
import { decodeInBlocks } from './decodeInBlocks'

export const FILE_SAMPLE_RATE = 16_000

interface DecodeOptions {
  /** Decoding may end soon after this length, for a caller that refuses anything longer. */
  maxSeconds?: number
  signal?: AbortSignal
}

export async function decodeToMono(
  file: Blob,
  { maxSeconds = Number.POSITIVE_INFINITY, signal }: DecodeOptions = {},
): Promise<{ samples: Float32Array; durationSeconds: number }> {
  if (typeof OfflineAudioContext === 'undefined') {
    throw new Error('Audio decoding is not available in this environment.')
  }
  try {
    return await decodeInBlocks(file, { sampleRate: FILE_SAMPLE_RATE, mono: true, signal }, async (blocks) => {
      const pieces: Float32Array[] = []
      let length = 0
      for await (const [samples = new Float32Array()] of blocks) {
        pieces.push(samples)
        length += samples.length
        if (length > maxSeconds * FILE_SAMPLE_RATE) break
      }
      return { samples: concat(Float32Array, pieces), durationSeconds: length / FILE_SAMPLE_RATE }
    })
  } catch (cause) {
    signal?.throwIfAborted()
    throw createError(hasChangedOnDisk(cause) ? 'file-missing' : 'file-unreadable', undefined, { cause })
  }
}

/** A page cannot read a file that was moved, deleted or changed after it was chosen. */
const hasChangedOnDisk = (error: unknown): boolean =>
  ['NotFoundError', 'NotReadableError'].includes(readError(error).name ?? '')
