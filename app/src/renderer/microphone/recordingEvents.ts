/** Follows the recordings that the main process announces, whoever started them. */
import type { MicrophoneStore } from './microphoneState'
import { createTimer } from './timer'

/** Longer than it takes until the first word of what becomes of a recording. */
const SETTLING_MS = 800

export function followRecordings(store: MicrophoneStore): void {
  const settling = createTimer()
  let isCancelled = false

  window.desktopAPI.onToggleRecording((_event, isRecording, recordingMode) => {
    const before = store.get()
    const isSettling = before.isRecording && !isRecording && !isCancelled && !before.isProcessing
    store.set({ isRecording, recordingMode, isSettling })
    if (isSettling) settling.start(SETTLING_MS, () => store.set({ isSettling: false }))
    if (isRecording) isCancelled = false
  })
  window.desktopAPI.onCancelRecording(() => {
    isCancelled = true
    store.set({ isSettling: false })
  })
  // A page that had to be loaded again finds a recording that has begun without it.
  void window.desktopAPI.getIsRecording().then((isRecording) => isRecording && store.set({ isRecording }))
}
