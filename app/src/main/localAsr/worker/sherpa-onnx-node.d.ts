/** The part of the package that the speech worker uses. It brings no types of its own. */
declare module 'sherpa-onnx-node' {
  export interface OnlineStream {
    acceptWaveform(audio: { sampleRate: number; samples: Float32Array }): void
    inputFinished(): void
    setOption(name: string, value: string): void
  }

  export class OnlineRecognizer {
    constructor(config: object)
    createStream(): OnlineStream
    isReady(stream: OnlineStream): boolean
    decode(stream: OnlineStream): void
    getResult(stream: OnlineStream): { text: string; tokens: string[]; timestamps: number[] }
  }

  export class OfflineRecognizer {
    constructor(config: object)
    createStream(): Pick<OnlineStream, 'acceptWaveform'>
    decode(stream: object): void
    getResult(stream: object): { text: string }
  }
}
