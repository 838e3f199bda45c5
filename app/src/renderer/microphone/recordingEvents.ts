/** Follows the recording state announced by the main process, whatever started the recording. */
import type { MicrophoneStore } from './microphoneState'
import { createTimer } from './timer'

/** Longer than the usual delay between a stop and its first status. */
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
  // After a reload, a recording may already be running.
  void window.desktopAPI.getIsRecording().then((isRecording) => isRecording && store.set({ isRecording }))
}
