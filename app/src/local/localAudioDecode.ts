import { float32ToInt16Buffer } from '../shared/pcmConversion'

const SAMPLE_RATE = 16_000

/** Decodes a saved recording into the recogniser's format: 16 kHz, mono, 16 bits. */
export async function decodeRecordingToPcm16(recording: Blob): Promise<{ pcm: ArrayBuffer; durationSeconds: number }> {
  // Decoding resamples to the context's rate, and an offline context needs no audio device.
  const decoded = await new OfflineAudioContext(1, 1, SAMPLE_RATE).decodeAudioData(await recording.arrayBuffer())

  // Rendering into one channel mixes the others down.
  const mixer = new OfflineAudioContext(1, Math.max(1, decoded.length), SAMPLE_RATE)
  const source = new AudioBufferSourceNode(mixer, { buffer: decoded })
  source.connect(mixer.destination)
  source.start()
  const mono = await mixer.startRendering()
  return { pcm: float32ToInt16Buffer(mono.getChannelData(0)).buffer, durationSeconds: decoded.duration }
}
