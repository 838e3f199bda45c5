/** A switch for development runs that sends dictation to the model with longer chunks. It is off at every start. */
import { DEFAULT_LOCAL_MODEL_ID, DEV_LONG_CHUNK_MODEL_ID } from './localModelCatalog'

let isEnabled = false

export const isDevLongChunkEnabled = (): boolean => isEnabled

export function setDevLongChunkEnabled(value: boolean): void {
  isEnabled = value
}

export function resolveDictationModelId(requestedId?: string): string {
  const id = requestedId || DEFAULT_LOCAL_MODEL_ID
  return isEnabled && id === DEFAULT_LOCAL_MODEL_ID ? DEV_LONG_CHUNK_MODEL_ID : id
}
