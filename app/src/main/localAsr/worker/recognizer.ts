import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { OnlineRecognizer } from 'sherpa-onnx-node'
import type { LocalAsrResult } from '../../../shared/localAsr'
import type { RecognizerSetup } from '../localAsrProtocol'
import { buildGlossaryConfig } from './glossaryConfig'
import { SAMPLE_RATE, toSamples } from './pcm'

/** Silence after the last audio lets the model close the last sentence with its punctuation mark. */
const TAIL_PADDING_SECONDS = 1.5

export type Stream = ReturnType<typeof openStream>

export async function createRecognizer({ modelFiles, threads, glossaryTerms }: RecognizerSetup) {
  // Loaded here, so that a runtime which cannot start is reported as a failed load, with its reason.
  const { default: runtime } = await import('sherpa-onnx-node')
  const { tokens, ...transducer } = modelFiles
  const featConfig = { sampleRate: SAMPLE_RATE, featureDim: 80 }
  const modelConfig = { transducer, tokens, numThreads: threads, provider: 'cpu', debug: false }
  if (!glossaryTerms.length) {
    return new runtime.OnlineRecognizer({ featConfig, modelConfig, decodingMethod: 'greedy_search' })
  }

  // Only the model's public vocabulary goes into a file. The terms stay in memory.
  const glossary = buildGlossaryConfig(readFileSync(tokens, 'utf8'), glossaryTerms)
  const folder = mkdtempSync(path.join(os.tmpdir(), 'vudedir-asr-vocab-'))
  const previousFolder = process.cwd()
  const bpeVocab = 'bpe.vocab'
  try {
    writeFileSync(path.join(folder, bpeVocab), glossary.bpeVocab, { mode: 0o600 })
    // On Windows, the runtime ends the process if this path has a letter like "ö", as an account's name can. So it gets only the name.
    process.chdir(folder)
    return new runtime.OnlineRecognizer({
      featConfig,
      modelConfig: { ...modelConfig, modelingUnit: 'bpe', bpeVocab },
      ...glossary.decoder,
    })
  } finally {
    // Windows cannot remove the current folder.
    process.chdir(previousFolder)
    rmSync(folder, { recursive: true, force: true })
  }
}

/** One recording on its way through the recogniser. Audio is decoded as it arrives, so only the tail is left at the end. */
export function openStream(recognizer: OnlineRecognizer, language: string) {
  const stream = recognizer.createStream()
  if (language && language !== 'auto') stream.setOption('language', language)
  let sampleCount = 0
  let decodeMs = 0

  function decodeReady(): void {
    const startedAt = performance.now()
    while (recognizer.isReady(stream)) recognizer.decode(stream)
    decodeMs += performance.now() - startedAt
  }

  return {
    feed(pcm: Uint8Array): void {
      const samples = toSamples(pcm)
      sampleCount += samples.length
      stream.acceptWaveform({ sampleRate: SAMPLE_RATE, samples })
      decodeReady()
    },
    text: () => recognizer.getResult(stream).text,
    /** Must be the last call: feeding audio afterwards crashes the process. */
    finish(): LocalAsrResult {
      const startedAt = performance.now()
      stream.acceptWaveform({ sampleRate: SAMPLE_RATE, samples: new Float32Array(TAIL_PADDING_SECONDS * SAMPLE_RATE) })
      stream.inputFinished()
      decodeReady()
      const { text, tokens, timestamps } = recognizer.getResult(stream)
      const audioSeconds = sampleCount / SAMPLE_RATE
      const tailMs = Math.round(performance.now() - startedAt)
      const computeRtf = audioSeconds ? decodeMs / 1000 / audioSeconds : null
      return { text, tokens, timestamps, audioSeconds, tailMs, computeRtf }
    },
  }
}
