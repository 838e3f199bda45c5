// Decoding is CPU-bound, so it runs in its own thread and never blocks the other services. Plain JavaScript, because a
// thread started by a test cannot load TypeScript.
import { parentPort, workerData } from 'node:worker_threads'
import sherpa from 'sherpa-onnx-node'

const recogniser = new sherpa.OfflineRecognizer({
  featConfig: { sampleRate: 16_000, featureDim: 80 },
  modelConfig: {
    moonshine: { encoder: workerData.encoder, mergedDecoder: workerData.decoder },
    tokens: workerData.tokens,
    numThreads: 2,
    provider: 'cpu',
  },
})

parentPort?.on('message', (message) => {
  if (message === 'end') return parentPort?.close()
  const { id, samples } = message
  const stream = recogniser.createStream()
  stream.acceptWaveform({ samples, sampleRate: 16_000 })
  recogniser.decode(stream)
  parentPort?.postMessage({ id, text: recogniser.getResult(stream).text.trim() })
})
