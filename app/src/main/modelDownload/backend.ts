/** The deployment's backend as Local mode sees it: it holds the model mirror and the table of download sources. */
let backend = { address: '', anonKey: '' }

/** Called once at start, before any window exists. */
export function configureModelSources({ supabaseUrl = '', anonKey = '' }: { supabaseUrl?: string; anonKey?: string }) {
  backend = { address: supabaseUrl.replace(/\/+$/, ''), anonKey }
}

export const getBackend = () => backend

export const MODEL_MIRROR_PATH = '/storage/v1/object/public/models'

const modelMirrorUrl = (modelId: string, fileName: string) =>
  `${backend.address}${MODEL_MIRROR_PATH}/${modelId}/${fileName}`

/** The publisher first, then the mirror, which exists only where a backend is configured. */
export const upstreamAndMirror = (upstream: string, modelId: string, fileName: string): string[] =>
  backend.address ? [upstream, modelMirrorUrl(modelId, fileName)] : [upstream]
