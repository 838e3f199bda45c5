import { createStore } from '../../../utils/store'

/** The recording and processing state that the main window's pages can read. */
export interface DictationState {
  isRecording: boolean
  /** The newest dictation is being processed. */
  isTranscribing: boolean
  isApiKeyDialogOpen: boolean
}

export type DictationStore = ReturnType<typeof createDictationStore>

export const createDictationStore = () =>
  createStore<DictationState>({ isRecording: false, isTranscribing: false, isApiKeyDialogOpen: false })
