/** The speech models: where each archive comes from, what pins it, and what it must contain. */
import { LOCAL_SPEECH_LANGUAGES, toModelLanguageCode } from '../../shared/localSpeechLanguages'
import { modelPublishers } from '../../shared/serviceAddresses'
import { upstreamAndMirror } from '../modelDownload/backend'
import { withOverride } from '../modelDownload/catalogOverride'
import digests from '../modelDownload/modelDigests.json'

const LOCAL_MODEL_KINDS = ['streaming', 'offline'] as const

export type ModelFiles = Record<'encoder' | 'decoder' | 'joiner' | 'tokens', string>

export interface LocalModel {
  id: string
  label: string
  kind: (typeof LOCAL_MODEL_KINDS)[number]
  urls: string[]
  /** The archive's one top-level folder. */
  archiveRoot: string
  archiveSizeBytes: number
  /** Empty until `npm run pin-models` has fetched it. */
  archiveSha256: string
  installedSizeBytes: number
  files: ModelFiles
  /** Named, because most of the archive's clips are not at 16 kHz. */
  benchmarkClip: string
  minTotalRamBytes: number
  recommendedTotalRamBytes: number
  languages: readonly string[]
  license: string
}

export const DEFAULT_LOCAL_MODEL_ID = 'nemotron-3.5-streaming-560ms-int8'
export const DEV_LONG_CHUNK_MODEL_ID = 'nemotron-3.5-streaming-1120ms-int8'
export const SPEECH_RELEASE_TAG = 'asr-models'

const GIB = 1024 ** 3

export const archiveName = (model: LocalModel) => `${model.archiveRoot}.tar.bz2`
const upstreamUrl = (model: LocalModel) =>
  `${modelPublishers.speechReleases}${SPEECH_RELEASE_TAG}/${archiveName(model)}`

const nemotron = {
  kind: 'streaming',
  installedSizeBytes: 682_300_000,
  files: {
    encoder: 'encoder.int8.onnx',
    decoder: 'decoder.int8.onnx',
    joiner: 'joiner.int8.onnx',
    tokens: 'tokens.txt',
  },
  benchmarkClip: 'test_wavs/uk.wav',
  minTotalRamBytes: 6 * GIB,
  recommendedTotalRamBytes: 8 * GIB,
  languages: LOCAL_SPEECH_LANGUAGES,
  license: 'OpenMDW-1.1 (nvidia/nemotron-3.5-asr-streaming-0.6b); ONNX export by the sherpa-onnx project',
} as const

export const LOCAL_MODELS: readonly LocalModel[] = [
  {
    ...nemotron,
    id: DEFAULT_LOCAL_MODEL_ID,
    label: 'Nemotron 3.5 Streaming',
    archiveRoot: 'sherpa-onnx-nemotron-3.5-asr-streaming-0.6b-560ms-int8-2026-06-11',
    archiveSizeBytes: 475_271_763,
    archiveSha256: digests[DEFAULT_LOCAL_MODEL_ID],
    // A getter, because the mirror's address is only known once the backend is configured.
    get urls() {
      return upstreamAndMirror(upstreamUrl(this), this.id, archiveName(this))
    },
  },
]

/** Found by id only, for comparisons in development runs. */
export const DEV_LOCAL_MODELS: readonly LocalModel[] = [
  {
    ...nemotron,
    id: DEV_LONG_CHUNK_MODEL_ID,
    label: 'Nemotron 3.5 Streaming 1120 ms (dev)',
    archiveRoot: 'sherpa-onnx-nemotron-3.5-asr-streaming-0.6b-1120ms-int8-2026-06-11',
    archiveSizeBytes: 475_276_334,
    archiveSha256: digests[DEV_LONG_CHUNK_MODEL_ID],
    get urls() {
      return [upstreamUrl(this)]
    },
  },
]

function getLocalModel(modelId: string): LocalModel | null {
  const model = [...LOCAL_MODELS, ...DEV_LOCAL_MODELS].find(({ id }) => id === modelId)
  return model ? withOverride(model) : null
}

/** An empty id means the default model. */
export function requireModel(modelId?: string): LocalModel {
  const model = getLocalModel(modelId || DEFAULT_LOCAL_MODEL_ID)
  if (!model) throw new Error(`Unknown local model: ${modelId}`)
  return model
}

/** The recogniser's code for one of the application's languages, or "auto" to let it detect the language. */
export function resolveModelLanguage(model: LocalModel, languageCode?: string | null): string {
  const [primary = ''] = (languageCode ?? '').trim().toLowerCase().split(/[-_]/)
  return model.languages.includes(primary) ? toModelLanguageCode(primary) : 'auto'
}
