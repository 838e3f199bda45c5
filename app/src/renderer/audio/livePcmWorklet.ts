/** Runs on the audio thread and converts the microphone's audio to PCM chunks for a live run. */
import { downsampleBuffer, float32ToInt16Buffer } from '../../shared/pcmConversion'

// Globals of the audio worklet scope, which TypeScript's libraries don't declare.
declare const sampleRate: number
declare function registerProcessor(name: string, processor: unknown): void
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}

export interface PcmProcessorOptions {
  sourceSampleRate?: number
  targetSampleRate?: number
  sourceChunkSize?: number
}

export interface PcmChunkMessage {
  type: 'pcm-chunk'
  samples: number
  buffer: ArrayBuffer
}

export class VudedirLivePcmProcessor extends AudioWorkletProcessor {
  private readonly sourceRate: number
  private readonly targetRate: number
  /** Samples that do not fill a chunk yet. */
  private readonly pending: Float32Array
  private pendingLength = 0
  private isStopped = false

  constructor({ processorOptions = {} }: { processorOptions?: PcmProcessorOptions } = {}) {
    super()
    this.sourceRate = processorOptions.sourceSampleRate || sampleRate
    this.targetRate = processorOptions.targetSampleRate || 16_000
    this.pending = new Float32Array(Math.max(128, processorOptions.sourceChunkSize || 4096))
    this.port.onmessage = ({ data }) => {
      if (data?.type === 'stop') this.isStopped = true
    }
  }

  /** Called for every block of audio. Returning `false` ends the processor. */
  process([input]: Float32Array[][], [output]: Float32Array[][]): boolean {
    if (this.isStopped) return false
    if (input?.[0]) this.appendInput(input[0])
    output?.[0]?.fill(0)
    return true
  }

  private appendInput(samples: Float32Array): void {
    let rest = samples
    while (rest.length > 0) {
      const part = rest.subarray(0, this.pending.length - this.pendingLength)
      this.pending.set(part, this.pendingLength)
      this.pendingLength += part.length
      rest = rest.subarray(part.length)
      if (this.pendingLength === this.pending.length) this.flushChunk()
    }
  }

  private flushChunk(): void {
    this.pendingLength = 0
    const { length, buffer } = float32ToInt16Buffer(downsampleBuffer(this.pending, this.sourceRate, this.targetRate))
    const message: PcmChunkMessage = { type: 'pcm-chunk', samples: length, buffer }
    if (length > 0) this.port.postMessage(message, [buffer])
  }
}

registerProcessor('vudedir-live-pcm-processor', VudedirLivePcmProcessor)
