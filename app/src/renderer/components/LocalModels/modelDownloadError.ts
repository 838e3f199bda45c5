/*
 * Reads the failure codes that are carried at the start of error messages. The text is first freed
 * of the bridge's prefix, then split into a code and a detail, and the two predicates build on
 * that result.
 */
import { errorMessage, withoutBridgePrefix } from '../../../shared/errors'
import { MODEL_DOWNLOAD_ERROR } from '../../../shared/localModels'

type KnownKind = keyof typeof MODEL_DOWNLOAD_ERROR

export interface ModelDownloadError {
  kind: KnownKind | 'other'
  detail: string
}

/**
 * The prefix has to go first, because the code is only recognized at the very start. The result
 * can be parsed again later, so the hooks store it as plain text.
 */
export const failureText = (error: unknown): string => withoutBridgePrefix(errorMessage(error)).trim()

export function parseModelDownloadError(error: unknown): ModelDownloadError | undefined {
  const text = error ? failureText(error) : ''
  if (!text) return undefined
  // 'download-disk: not enough disk space' gives the head 'download-disk: ' and the code
  // 'download-disk'. Without a match the head is empty, so the whole text becomes the detail.
  const [head = '', code] = /^(download-[a-z]+): */.exec(text) ?? []
  // Looks up the key by its value. An unknown code finds none and becomes 'other'.
  const kind = (Object.keys(MODEL_DOWNLOAD_ERROR) as KnownKind[]).find((kind) => MODEL_DOWNLOAD_ERROR[kind] === code)
  return { kind: kind ?? 'other', detail: text.slice(head.length) }
}

export const isNetworkDownloadError = (error: unknown): boolean => parseModelDownloadError(error)?.kind === 'network'

/** The detail of a broken connection can say "aborted" too, so a coded failure is never a cancel. */
export const isCancel = (error: unknown): boolean =>
  parseModelDownloadError(error)?.kind === 'other' && /abort/i.test(errorMessage(error))
