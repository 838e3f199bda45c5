/** Captures audio for a live run: 16-bit mono little-endian samples in chunks of about 90 ms. */

import { getAssemblyAiLiveSampleRate } from '../../services/live/assemblyAiLiveSettings'
import { errorMessage } from '../../shared/errors'
import { downsampleBuffer, float32ToInt16Buffer } from '../../shared/pcmConversion'
import type { PcmChunkMessage, PcmProcessorOptions } from './livePcmWorklet'
import { acquireSharedAudioGraph, ensurePcmWorkletLoaded, releaseSharedAudioGraph } from './sharedAudioGraph'

/**
 * 4096 samples last 85 ms at 48 kHz and 93 ms at 44.1 kHz. `createScriptProcessor` accepts only
 * powers of two from 256 to 16384, so a new value must be one of them.
 */
const SOURCE_CHUNK_SIZE = 4096
/**
 * About four chunk lengths.
 */
const LATE_GAP_MS = 350

interface LivePcmCaptureOptions {
  targetSampleRate?: number
  /** Receives the worklet's load time in milliseconds, or 0 if the script processor is used. */
  onWorkletReady?: (workletReadyMs: number) => void
}

interface PcmSource {
  context: AudioContext
  source: AudioNode
  stream: MediaStream
  onChunk: (chunk: ArrayBuffer) => void
  targetSampleRate: number
}

/** Passes every chunk to `onChunk` until the returned function is called. */
export async function startLivePcmCapture(
  stream: MediaStream,
  onChunk: (chunk: ArrayBuffer) => void,
  { targetSampleRate, onWorkletReady }: LivePcmCaptureOptions = {},
): Promise<() => Promise<void>> {
  // The graph acquired here must be released once. Either returned stop function does so, or the
  // last `catch` below if no capture could start. A failed worklet keeps it for the fallback.
  const { context, source } = await acquireSharedAudioGraph(stream)
  const pcm = { context, source, stream, onChunk, targetSampleRate: targetSampleRate || getAssemblyAiLiveSampleRate() }
  try {
    const { supported, workletReadyMs } = await ensurePcmWorkletLoaded(context)
    if (supported) {
      // If creating the node fails after this call, `onWorkletReady` is called again with 0, so
      // its last value tells which capture is in use.
      onWorkletReady?.(workletReadyMs)
      // This runs synchronously, so an exception from the node's constructor is caught here and
      // leads to the fallback.
      return startWorkletPcmCapture(pcm)
    }
  } catch (error) {
    console.warn('[AA-LIVE renderer] audio worklet capture unavailable; falling back to ScriptProcessorNode', {
      message: errorMessage(error),
    })
  }
  onWorkletReady?.(0)
  try {
    return startScriptProcessorPcmCapture(pcm)
  } catch (error) {
    await releaseSharedAudioGraph(stream)
    throw error
  }
}

function startWorkletPcmCapture({ context, source, stream, onChunk, targetSampleRate }: PcmSource) {
  const processorOptions: PcmProcessorOptions = {
    sourceSampleRate: context.sampleRate,
    targetSampleRate,
    sourceChunkSize: SOURCE_CHUNK_SIZE,
  }
  // The name must match the one that `livePcmWorklet.ts` registers, or the constructor throws.
  const node = new AudioWorkletNode(context, 'vudedir-live-pcm-processor', {
    numberOfInputs: 1,
    numberOfOutputs: 1,
    channelCount: 1,
    processorOptions,
  })
  const log = createChunkLog('audio-worklet', context.sampleRate, targetSampleRate)
  node.port.onmessage = ({ data }: MessageEvent<Partial<PcmChunkMessage> | null>) => {
    if (data?.type !== 'pcm-chunk' || !data.buffer) return
    log.chunk(data.buffer)
    // The worklet transfers the buffer instead of copying it, so the page owns it and can pass it
    // on as it is.
    onChunk(data.buffer)
  }
  const disconnect = connectSilently(context, source, node)

  return async () => {
    // Removed first, so chunks still on their way are dropped and `onChunk` is not called once
    // stopping has begun.
    node.port.onmessage = null
    // Makes the processor return false at its next block, which ends it. It has to be posted
    // before the port is closed.
    node.port.postMessage({ type: 'stop' })
    // An open port is never freed.
    node.port.close()
    disconnect()
    log.stopped()
    await releaseSharedAudioGraph(stream)
  }
}

/** Fallback without worklets. It runs on the page's thread, so other work can delay it. */
function startScriptProcessorPcmCapture({ context, source, stream, onChunk, targetSampleRate }: PcmSource) {
  const node = context.createScriptProcessor(SOURCE_CHUNK_SIZE, 1, 1)
  const log = createChunkLog('script-processor', context.sampleRate, targetSampleRate)
  node.onaudioprocess = ({ inputBuffer }) => {
    const samples = downsampleBuffer(inputBuffer.getChannelData(0), context.sampleRate, targetSampleRate)
    // Too few samples can leave nothing after downsampling, and an empty chunk is not passed on.
    if (samples.length === 0) return
    const { buffer } = float32ToInt16Buffer(samples)
    log.chunk(buffer)
    onChunk(buffer)
  }
  const disconnect = connectSilently(context, source, node)

  return async () => {
    node.onaudioprocess = null
    disconnect()
    log.stopped()
    await releaseSharedAudioGraph(stream)
  }
}

/** Only nodes connected to the output are processed, so the node is connected at zero volume. */
function connectSilently(context: AudioContext, source: AudioNode, node: AudioNode): () => void {
  const silence = new GainNode(context, { gain: 0 })
  // `connect` returns the node it connected to, which allows the chain.
  source.connect(node).connect(silence).connect(context.destination)
  return () => {
    // The source belongs to the shared graph, so only its link to this node is cut. A plain
    // `disconnect()` would also cut its other users. Cutting a link that is already gone throws,
    // so this function may run only once.
    source.disconnect(node)
    node.disconnect()
    silence.disconnect()
  }
}

/** Logs the first chunks and the first late ones, which reveal a stalled page or audio thread. */
function createChunkLog(
  source: 'audio-worklet' | 'script-processor',
  sourceSampleRate: number,
  targetSampleRate: number,
) {
  let chunks = 0
  let lastChunkAt: number | undefined
  let maxChunkGapMs = 0
  let lateChunkCount = 0
  const settings = { source, sourceSampleRate, targetSampleRate, bufferSize: SOURCE_CHUNK_SIZE }
  console.log('[AA-LIVE renderer] pcm capture started', settings)
  return {
    chunk({ byteLength: bytes }: ArrayBuffer) {
      const now = performance.now()
      // The first chunk has no predecessor, so its gap is 0.
      const gapMs = Math.round(now - (lastChunkAt ?? now))
      lastChunkAt = now
      chunks++
      maxChunkGapMs = Math.max(maxChunkGapMs, gapMs)
      if (gapMs >= LATE_GAP_MS) lateChunkCount++
      // The first three chunks are logged in any case. Later ones are logged only while the count
      // of late chunks is between 1 and 3, so a capture without delays stays quiet after its
      // start.
      if (chunks > 3 && (lateChunkCount < 1 || lateChunkCount > 3)) return
      // Each sample is 16 bits, or two bytes.
      const samples = bytes / 2
      console.log('[AA-LIVE renderer] pcm chunk', {
        source,
        index: chunks,
        samples,
        bytes,
        gapMs,
        maxChunkGapMs,
        lateChunkCount,
      })
    },
    stopped() {
      console.log('[AA-LIVE renderer] pcm capture stopped', { source, chunks, maxChunkGapMs, lateChunkCount })
    },
  }
}
