import { createError } from '../../shared/errors'
import { MODEL_DOWNLOAD_ERROR } from '../../shared/localModels'

/** Only the message reaches a page, so it starts with the code. */
export function downloadError(kind: keyof typeof MODEL_DOWNLOAD_ERROR, detail: string): Error {
  const code = MODEL_DOWNLOAD_ERROR[kind]
  return createError(code, `${code}: ${detail}`)
}
