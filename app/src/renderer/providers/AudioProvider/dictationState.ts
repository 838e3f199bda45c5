import type { RecordingMode } from '../../../shared/recordingState'
import { createStore } from '../../../utils/store'
import type { DictationProgress } from '../../hooks/useTranscriptionProcessor/dictationRun'

const READY_HINT = 'Ready - Press Ctrl+D and speak after the sound.'

/** How recording and dictation stand, for the pages of the main window. */
export interface DictationState extends DictationProgress {
  isRecording: boolean
  /** The user cancelled the newest recording. */
  isCancelled: boolean
  /** Of the newest recording. */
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
    /** The present hint stays for a moment. */
    scheduleReadyHint(delayMs = 1500, clearCancelled = false) {
      keepHint()
      readyHint = setTimeout(() => {
        store.set({ shortcutInfo: READY_HINT, ...(clearCancelled && { isCancelled: false }) })
      }, delayMs)
    },
  }
}
