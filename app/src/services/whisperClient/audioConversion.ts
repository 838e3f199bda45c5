/** Encodes audio as WAV, and measures it. */

export const HEADER_BYTES = 44
/**
 * Two bytes per sample, matching the Int16Array that the encoder fills.
 */
export const SAMPLE_BYTES = 2

/**
 * Any object with these four members can be encoded, not just a real AudioBuffer.
 */
type DecodedAudio = Pick<AudioBuffer, 'numberOfChannels' | 'sampleRate' | 'length' | 'getChannelData'>

/** 0 when it cannot be measured. */
export async function getBlobDurationSeconds(recording: Blob): Promise<number> {
  try {
    return (await decode(recording)).duration
  } catch (error) {
    console.warn('Failed to determine audio duration for blob:', error)
    return 0
  }
}

/** The frames from `start` up to, but not including, `end`. */
export function encodeWavChunk(audio: DecodedAudio, start: number, end: number): ArrayBuffer {
  const { numberOfChannels, sampleRate } = audio
  const frameBytes = numberOfChannels * SAMPLE_BYTES
  // `end` must lie within the audio, because frames past it would stay in the file as silence.
  // 1000 stereo frames take 4 bytes each, so 4000 bytes of data in a buffer of 4044.
  const dataBytes = (end - start) * frameBytes
  const bytes = new ArrayBuffer(HEADER_BYTES + dataBytes)

  const header = new DataView(bytes)
  writeString(header, 0, 'RIFF')
  // The RIFF size leaves out its own first 8 bytes: 36 + 4000 = 4036 for 4000 bytes of data.
  header.setUint32(4, HEADER_BYTES - 8 + dataBytes, true)
  writeString(header, 8, 'WAVEfmt ')
  header.setUint32(16, 16, true)
  header.setUint16(20, 1, true) // PCM
  header.setUint16(22, numberOfChannels, true)
  header.setUint32(24, sampleRate, true)
  header.setUint32(28, sampleRate * frameBytes, true)
  header.setUint16(32, frameBytes, true)
  header.setUint16(34, SAMPLE_BYTES * 8, true)
  writeString(header, 36, 'data')
  header.setUint32(40, dataBytes, true)

  // WAV is little-endian, like every platform that Chromium runs on.
  const samples = new Int16Array(bytes, HEADER_BYTES)
  for (let channel = 0; channel < numberOfChannels; channel++) {
    const sound = audio.getChannelData(channel).subarray(start, end)
    for (let frame = 0; frame < sound.length; frame++) {
      // Decoded sound can exceed 1, and an Int16Array would wrap such a value round into a loud
      // click.
      const clamped = Math.max(-1, Math.min(1, sound[frame] ?? 0))
      // Channels are interleaved: in stereo, frame 3 of channel 1 goes to index 7. The 16-bit
      // range is uneven, so -1 becomes -32768 but 1 becomes 32767.
      samples[frame * numberOfChannels + channel] = clamped < 0 ? clamped * 32768 : clamped * 32767
    }
  }
  return bytes
}

function writeString(target: DataView, offset: number, text: string): void {
  for (const [index, character] of [...text].entries()) target.setUint8(offset + index, character.charCodeAt(0))
}

export const wavFile = (bytes: ArrayBuffer, name: string) => new File([bytes], `${name}.wav`, { type: 'audio/wav' })

async function decode(audio: Blob): Promise<AudioBuffer> {
  const context = new AudioContext()
  try {
    // Without this `await`, the context would be closed before decoding ends.
    return await context.decodeAudioData(await audio.arrayBuffer())
  } finally {
    context.close().catch((error) => console.warn('Failed to close an audio context:', error))
  }
}
