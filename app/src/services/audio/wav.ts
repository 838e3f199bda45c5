/**
 * Writes PCM samples behind a 44-byte WAV header, all in one buffer. `encodeWav` sizes the buffer
 * by the first channel, fills in the header and then interleaves the channels; `encodeMonoWav`
 * wraps a single channel for it.
 */
export const HEADER_BYTES = 44
export const SAMPLE_BYTES = 2

/** Encodes the samples of each channel as 16-bit PCM. */
export function encodeWav(channels: Float32Array[], sampleRate: number): ArrayBuffer {
  // A frame is one sample of each channel: 4 bytes in stereo.
  const frameBytes = channels.length * SAMPLE_BYTES
  const dataBytes = (channels[0]?.length ?? 0) * frameBytes
  const bytes = new ArrayBuffer(HEADER_BYTES + dataBytes)

  const header = new DataView(bytes)
  writeString(header, 0, 'RIFF')
  header.setUint32(4, HEADER_BYTES - 8 + dataBytes, true)
  writeString(header, 8, 'WAVEfmt ')
  // The length of the format fields that follow, up to offset 36.
  header.setUint32(16, 16, true)
  header.setUint16(20, 1, true) // PCM
  header.setUint16(22, channels.length, true)
  header.setUint32(24, sampleRate, true)
  header.setUint32(28, sampleRate * frameBytes, true)
  header.setUint16(32, frameBytes, true)
  header.setUint16(34, SAMPLE_BYTES * 8, true)
  writeString(header, 36, 'data')
  header.setUint32(40, dataBytes, true)

  // WAV is little-endian, like every platform that Chromium runs on.
  const samples = new Int16Array(bytes, HEADER_BYTES)
  for (const [channel, sound] of channels.entries()) {
    for (let frame = 0; frame < sound.length; frame++) {
      const clamped = Math.max(-1, Math.min(1, sound[frame] ?? 0))
      // The 16-bit range is not symmetric, so each sign has its own factor: -1 becomes -32768 and
      // 1 becomes 32767. Without the clamping above, louder samples would wrap round to the
      // opposite sign.
      samples[frame * channels.length + channel] = clamped < 0 ? clamped * 32768 : clamped * 32767
    }
  }
  return bytes
}

export const encodeMonoWav = (samples: Float32Array, sampleRate: number): ArrayBuffer =>
  encodeWav([samples], sampleRate)

function writeString(target: DataView, offset: number, text: string): void {
  for (const [index, character] of [...text].entries()) target.setUint8(offset + index, character.charCodeAt(0))
}
