/**
 * Decodes an audio or video file in blocks. Chromium's own decoder holds the whole file at its original rate: 2.7 GB for one
 * hour of stereo, and it fails at three hours. So it gets only the files that cannot be read packet by packet.
 */

import { concat } from '../../utils/concat'
import { wait } from '../../utils/wait'
import type { AudioPiece } from './readAudioTrack'
import { encodeMonoWav } from './wav'

const BLOCK_SECONDS = 30

/** The samples of each channel. */
export type AudioBlock = Float32Array[]

interface BlockOptions {
  sampleRate: number
  /** Gives one channel, the mean of the file's. */
  mono?: boolean
  signal?: AbortSignal
}

/** `collect` is called a second time, with the whole file as one block, if the first attempt fails on the way. */
export async function decodeInBlocks<Result>(
  file: Blob,
  options: BlockOptions,
  collect: (blocks: AsyncIterable<AudioBlock> | AudioBlock[]) => Promise<Result>,
): Promise<Result> {
  try {
    return await collect(readBlocks(file, options))
  } catch (error) {
    options.signal?.throwIfAborted()
    console.log('[FileTranscription] decoding the file as a whole:', error)
    const channels = await decodeWhole(await file.arrayBuffer(), options.sampleRate)
    return collect([options.mono ? mixDown(channels) : channels])
  }
}

async function decodeWhole(bytes: ArrayBuffer, sampleRate: number): Promise<AudioBlock> {
  // Decoding resamples to the context's rate, and an offline context needs no audio device.
  const audio = await new OfflineAudioContext(1, 1, sampleRate).decodeAudioData(bytes)
  return Array.from({ length: audio.numberOfChannels }, (_, channel) => audio.getChannelData(channel))
}

async function* readBlocks(file: Blob, { sampleRate, mono, signal }: BlockOptions): AsyncGenerator<AudioBlock> {
  // Loaded on demand: the library is large, and most sessions never open a file.
  const { readAudioTrack } = await import('./readAudioTrack')
  for await (const block of joinPieces(readAudioTrack(file))) {
    // Uncompressed audio is decoded without ever returning to the event loop, which would freeze the window and dictation.
    await wait(0)
    signal?.throwIfAborted()
    const channels = mono ? mixDown(block.channels) : block.channels
    if (block.sampleRate === sampleRate) yield channels
    else {
      // Chromium offers its good resampler only as a part of decoding.
      const resampled = channels.map((channel) => decodeWhole(encodeMonoWav(channel, block.sampleRate), sampleRate))
      yield (await Promise.all(resampled)).flat()
    }
  }
}

const joinSamples = (pieces: Float32Array[]) => concat(Float32Array, pieces)

/** A block also ends where the rate or the number of channels changes. */
async function* joinPieces(pieces: AsyncIterable<AudioPiece>): AsyncGenerator<AudioPiece> {
  /** The pieces of each channel. */
  let held: Float32Array[][] = []
  let frames = 0
  let sampleRate = 0
  for await (const piece of pieces) {
    const isSameFormat = piece.sampleRate === sampleRate && piece.channels.length === held.length
    if (!isSameFormat || frames >= BLOCK_SECONDS * sampleRate) {
      if (isLongEnough()) yield { channels: held.map(joinSamples), sampleRate }
      held = piece.channels.map(() => [])
      frames = 0
      sampleRate = piece.sampleRate
    }
    for (const [index, channel] of piece.channels.entries()) held[index]?.push(channel)
    frames += piece.channels[0]?.length ?? 0
  }
  if (isLongEnough()) yield { channels: held.map(joinSamples), sampleRate }

  /** A few samples would resample to nothing, which the decoder refuses. */
  function isLongEnough(): boolean {
    return frames > sampleRate / 1000
  }
}

/**
 * The mean of the channels, written over the first one. Speech in surround sound is usually in one of six channels, so the
 * silent ones do not count there: they would make it 16 dB softer.
 */
function mixDown(channels: AudioBlock): AudioBlock {
  const heard = channels.length > 2 ? channels.filter(hasSound) : channels
  const [mean = channels[0] ?? new Float32Array(), ...others] = heard
  for (const [position, samples] of others.entries()) {
    const share = 1 / (position + 2)
    for (let index = 0; index < mean.length; index++) {
      mean[index] = (mean[index] as number) * (1 - share) + (samples[index] as number) * share
    }
  }
  return [mean]
}

const hasSound = (samples: Float32Array): boolean => samples.some((sample) => Math.abs(sample) > 0.001)
