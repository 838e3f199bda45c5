/** Decodes the audio track of a file packet by packet, so that only a moment of it is in memory at a time. */
import {
  ADTS,
  AudioSampleSink,
  BlobSource,
  FLAC,
  Input,
  type InputAudioTrack,
  MATROSKA,
  MP3,
  MP4,
  OGG,
  QTFF,
  WAVE,
  WEBM,
} from 'mediabunny'

const FORMATS = [MP4, QTFF, MATROSKA, WEBM, WAVE, OGG, FLAC, MP3, ADTS]
/** How much is left out after a packet that the decoder refuses. */
const SKIP_SECONDS = 0.5
/** With more refusals than this in a row, the format is the likely cause, not a damaged spot. */
const MAX_SKIPS = 10

export interface AudioPiece {
  channels: Float32Array[]
  sampleRate: number
}

/** The rate and the number of channels can change within a file. Throws if the track cannot be read to its end. */
export async function* readAudioTrack(file: Blob): AsyncGenerator<AudioPiece> {
  const input = new Input({ source: new BlobSource(file), formats: FORMATS })
  try {
    const track = await input.getPrimaryAudioTrack()
    if (!track) throw new Error('No audio track')
    const format = await input.getFormat()
    // The MP3 reader gets past damage by itself. Refused packets mean that it has mistaken an MPEG video for an MP3 file.
    const reached = yield* readPieces(track, format === MP3 ? 0 : MAX_SKIPS)
    if (reached === 0) throw new Error('The audio track is empty')
    // The readers of these two formats take a damaged spot for the end of the file.
    if (format !== OGG && format !== FLAC) return
    const end = (await track.getDurationFromMetadata()) ?? (await track.computeDuration())
    if (reached < end - 1) throw new Error('The audio track ends early')
  } finally {
    input.dispose()
  }
}

/** Returns the time at which the last piece ends. */
async function* readPieces(track: InputAudioTrack, maxSkips: number): AsyncGenerator<AudioPiece, number> {
  const sink = new AudioSampleSink(track)
  // A trimmed video can still hold what was cut off, at negative times.
  let reached = 0
  let skips = 0
  for (;;) {
    try {
      for await (const piece of sink.samples(reached + skips * SKIP_SECONDS)) {
        const { numberOfChannels, numberOfFrames, sampleRate } = piece
        const channels = Array.from({ length: numberOfChannels }, () => new Float32Array(numberOfFrames))
        for (const [planeIndex, channel] of channels.entries()) {
          piece.copyTo(channel, { planeIndex, format: 'f32-planar' })
        }
        const end = piece.timestamp + piece.duration
        piece.close()
        // A skip past the end delivers the last packet again.
        if (skips > 0 && end <= reached) continue
        reached = end
        skips = 0
        yield { channels, sampleRate }
      }
      return reached
    } catch (error) {
      if (reached === 0 || ++skips > maxSkips) throw error
      console.warn(`[FileTranscription] skipping damaged audio at ${reached.toFixed(1)}s:`, error)
    }
  }
}
