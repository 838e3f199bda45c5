/** Sends a recording's audio to its socket, and holds it until the service is ready for it. */
import type { LivePcmChunk } from '../../../shared/liveTranscription'
import { SPEECH_LEVEL } from '../../ownKey/audioAnalysis'
import { enqueueBoundedLiveAudio, MAX_LIVE_REPLAY_AUDIO_BYTES } from '../liveSessionUtils'

const BYTES_PER_SECOND = 32_000

export function createLiveAudioFeed(endFrame: LivePcmChunk | string, maxHeldBytes = MAX_LIVE_REPLAY_AUDIO_BYTES) {
  const waiting: (LivePcmChunk | string)[] = []
  let socket: WebSocket | undefined
  let chunksPushed = 0
  let bytesPushed = 0
  let chunksSent = 0
  let bytesSent = 0
  let bytesDropped = 0
  let endFrameSent = false
  let peakSample = 0
  let sampleCount = 0
  let sumSquares = 0
  /** The chunks that are loud enough for speech, in bytes from the start of the audio. */
  const spoken: { start: number; end: number }[] = []

  const isOpen = () => socket !== undefined && socket.readyState === socket.OPEN

  function send(frame: LivePcmChunk | string) {
    socket?.send(frame)
    if (typeof frame === 'string' || frame === endFrame) endFrameSent = true
    else {
      chunksSent++
      bytesSent += frame.byteLength
    }
  }

  function measure(chunk: LivePcmChunk) {
    const samples = ArrayBuffer.isView(chunk)
      ? new DataView(chunk.buffer, chunk.byteOffset, chunk.byteLength)
      : new DataView(chunk)
    let squares = 0
    for (let at = 0; at + 1 < samples.byteLength; at += 2) {
      const sample = samples.getInt16(at, true)
      peakSample = Math.max(peakSample, Math.abs(sample))
      squares += sample * sample
    }
    const count = samples.byteLength >> 1
    sumSquares += squares
    sampleCount += count
    if (Math.sqrt(squares / count) > SPEECH_LEVEL * 32_768) {
      spoken.push({ start: bytesPushed - chunk.byteLength, end: bytesPushed })
    }
  }

  return {
    /** Returns the number of bytes of older audio that were dropped to make room. */
    push(chunk: LivePcmChunk): number {
      chunksPushed++
      bytesPushed += chunk.byteLength
      measure(chunk)
      if (isOpen()) {
        send(chunk)
        return 0
      }
      const { droppedBytes } = enqueueBoundedLiveAudio(waiting, chunk, maxHeldBytes)
      bytesDropped += droppedBytes
      return droppedBytes
    },
    /** Returns true when the end frame is held too. */
    end(): boolean {
      const isWaiting = !isOpen()
      if (isWaiting) waiting.push(endFrame)
      else send(endFrame)
      return isWaiting
    },
    /** Call this once the service accepts audio. */
    connect(opened: WebSocket) {
      socket = opened
      while (isOpen()) {
        const frame = waiting.shift()
        if (frame === undefined) break
        send(frame)
      }
    },
    /** The audio that the service has received or will receive. */
    keptBytes: () => bytesPushed - bytesDropped,
    speechSecondsAfter(seconds: number): number {
      const from = seconds * BYTES_PER_SECOND
      const bytes = spoken.reduce((sum, { start, end }) => sum + Math.max(0, end - Math.max(start, from)), 0)
      return bytes / BYTES_PER_SECOND
    },
    held: () => ({
      queuedAudioChunks: waiting.filter((frame) => frame !== endFrame).length,
      queuedAudioBytes: bytesPushed - bytesDropped - bytesSent,
    }),
    /** Numbers only, because they are written to the main log. */
    summary: () => ({
      chunksPushed,
      chunksSent,
      audioSecondsSent: Math.round((bytesSent / BYTES_PER_SECOND) * 100) / 100,
      bytesDropped,
      endFrameSent,
      peakSample,
      rmsSample: Math.round(Math.sqrt(sumSquares / (sampleCount || 1))),
    }),
  }
}
