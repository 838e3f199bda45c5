import { settingsStore } from '../settingsStore'
import { DEFAULT_LOCAL_LLM_ID, getLocalLlmModel } from './localLlmCatalog'

const STORE_KEY = 'localTextActions.modelId'

/** A stored id that has left the catalog means the default model. */
export const getActiveLocalLlmId = (): string =>
  getLocalLlmModel(settingsStore.get(STORE_KEY))?.id ?? DEFAULT_LOCAL_LLM_ID

export function setActiveLocalLlmId(id: string): void {
  if (!getLocalLlmModel(id)) throw new Error('Unknown local model')
  settingsStore.set(STORE_KEY, id)
}
