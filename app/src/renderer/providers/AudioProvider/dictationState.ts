import type { RecordingMode } from '../../../shared/recordingState'
import { createStore } from '../../../utils/store'
import type { DictationProgress } from '../../hooks/useTranscriptionProcessor/dictationRun'

const READY_HINT = 'Ready - Press Ctrl+D and speak after the sound.'

/** The recording and processing state that the main window's pages can read. */
export interface DictationState extends DictationProgress {
  isRecording: boolean
  /** The user cancelled the newest recording. */
  isCancelled: boolean
  /** The mode of the newest recording. */
  recordingMode: RecordingMode
  isApiKeyDialogOpen: boolean
}

export type DictationStore = ReturnType<typeof createDictationStore>

export function createDictationStore() {
  const store = createStore<DictationState>({
    isRecording: false,
    isTranscribing: false,
    isCancelled: false,
    recordingMode: 'transcription',
    shortcutInfo: READY_HINT,
    isApiKeyDialogOpen: false,
  })
  let readyHint: ReturnType<typeof setTimeout> | undefined
  const keepHint = () => clearTimeout(readyHint)
  return {
    ...store,
    keepHint,
    /** Keeps the current hint for a moment, then resets it. */
    scheduleReadyHint(delayMs = 1500, clearCancelled = false) {
      keepHint()
      readyHint = setTimeout(() => {
        store.set({ shortcutInfo: READY_HINT, ...(clearCancelled && { isCancelled: false }) })
      }, delayMs)
    },
  }
}
