/** The way of a recording's audio to its socket. What comes before the socket is open waits, and is counted like the rest. */
import type { LivePcmChunk } from '../../shared/liveTranscription'
import { enqueueBoundedLiveAudio } from './liveSessionUtils'

const BYTES_PER_SECOND = 32_000

export function createLiveAudioFeed(endFrame: string) {
  const waiting: (LivePcmChunk | string)[] = []
  let socket: WebSocket | undefined
  let chunksPushed = 0
  let chunksSent = 0
  let bytesSent = 0
  let bytesDropped = 0
  let endFrameSent = false
  let peakSample = 0
  let sampleCount = 0
  let sumSquares = 0

  const isOpen = () => socket !== undefined && socket.readyState === socket.OPEN

  function send(frame: LivePcmChunk | string) {
    socket?.send(frame)
    if (typeof frame === 'string') endFrameSent = true
    else {
      chunksSent++
      bytesSent += frame.byteLength
    }
  }

  function measure(chunk: LivePcmChunk) {
    const samples = ArrayBuffer.isView(chunk)
      ? new DataView(chunk.buffer, chunk.byteOffset, chunk.byteLength)
      : new DataView(chunk)
    for (let at = 0; at + 1 < samples.byteLength; at += 2) {
      const sample = samples.getInt16(at, true)
      peakSample = Math.max(peakSample, Math.abs(sample))
      sumSquares += sample * sample
      sampleCount++
    }
  }

  return {
    push(chunk: LivePcmChunk) {
      chunksPushed++
      measure(chunk)
      if (isOpen()) send(chunk)
      else bytesDropped += enqueueBoundedLiveAudio(waiting, chunk).droppedBytes
    },
    /** Answers whether the end has to wait for the socket, too. */
    end(): boolean {
      const isWaiting = !isOpen()
      if (isWaiting) waiting.push(endFrame)
      else send(endFrame)
      return isWaiting
    },
    /** The socket is open and knows the recording's format. */
    connect(opened: WebSocket) {
      socket = opened
      while (isOpen()) {
        const frame = waiting.shift()
        if (frame === undefined) break
        send(frame)
      }
    },
    /** Without content: it goes into the main log. */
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
