/** The text models. Another one needs an entry here and a line in `modelDigests.json`; the network policy follows. */
import type { LocalLlmModel } from '../../shared/localLlm'
import { modelPublishers } from '../../shared/serviceAddresses'
import { upstreamAndMirror } from '../modelDownload/backend'
import { withOverride } from '../modelDownload/catalogOverride'
import digests from '../modelDownload/modelDigests.json'

/**
 * The id must be a key of the digest file, so an entry without a digest there does not compile.
 */
interface PublishedLlm extends Pick<LocalLlmModel, 'label' | 'filename' | 'sizeBytes' | 'disableThinking'> {
  id: keyof typeof digests
  /** On the model hub: "owner/name". */
  repository: string
}

export const DEFAULT_LOCAL_LLM_ID = 'qwen2.5-1.5b-instruct-q4km'

export const PUBLISHED_LLMS: readonly PublishedLlm[] = [
  {
    id: DEFAULT_LOCAL_LLM_ID,
    label: 'Qwen2.5 1.5B Instruct',
    repository: 'Qwen/Qwen2.5-1.5B-Instruct-GGUF',
    filename: 'qwen2.5-1.5b-instruct-q4_k_m.gguf',
    sizeBytes: 1_117_320_736,
  },
  {
    id: 'qwen3-4b-q4km',
    label: 'Qwen3 4B',
    repository: 'Qwen/Qwen3-4B-GGUF',
    filename: 'Qwen3-4B-Q4_K_M.gguf',
    sizeBytes: 2_497_280_256,
    disableThinking: true,
  },
  {
    id: 'qwen3.5-2b-q4km',
    label: 'Qwen3.5 2B',
    repository: 'unsloth/Qwen3.5-2B-GGUF',
    filename: 'Qwen3.5-2B-Q4_K_M.gguf',
    sizeBytes: 1_280_835_840,
    disableThinking: true,
  },
  {
    id: 'gemma-4-e2b-it-qat-q4',
    label: 'Gemma 4 E2B',
    repository: 'google/gemma-4-E2B-it-qat-q4_0-gguf',
    filename: 'gemma-4-E2B_q4_0-it.gguf',
    sizeBytes: 3_349_516_256,
    disableThinking: true,
  },
]

/**
 * Stops short of the revision, which the caller appends. For 'Qwen/Qwen3-4B-GGUF' the result ends
 * in '/Qwen/Qwen3-4B-GGUF/resolve/'.
 */
export const hubFolder = (repository: string) => `${modelPublishers.modelHub}/${repository}/resolve/`

/**
 * `repository` is left out of the models and used only to build their addresses. Spreading one of
 * these models into a new object reads `urls` at that moment and fixes the value in the copy.
 */
export const LOCAL_LLM_MODELS: readonly LocalLlmModel[] = PUBLISHED_LLMS.map(({ repository, ...model }) => ({
  ...model,
  sha256: digests[model.id],
  license: 'Apache-2.0',
  minRamGiB: 8,
  // A getter, because the mirror's address is only known once the backend is configured.
  get urls() {
    return upstreamAndMirror(`${hubFolder(repository)}main/${model.filename}`, model.id, model.filename)
  },
}))

/**
 * An omitted id means the default model, while an unknown one gives undefined. The override is
 * applied at each lookup, so entries read directly from `LOCAL_LLM_MODELS` do not have it.
 */
export function getLocalLlmModel(modelId: string = DEFAULT_LOCAL_LLM_ID): LocalLlmModel | undefined {
  const model = LOCAL_LLM_MODELS.find(({ id }) => id === modelId)
  return model && withOverride(model)
}
