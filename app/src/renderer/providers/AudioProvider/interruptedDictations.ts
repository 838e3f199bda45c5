import { endInterruptedEntries } from '../../../services/settings/historySettings'
import { isLatestRecording } from '../../../services/transcriptRegenerator'

/**
 * Ends what was being processed when a crash or a quit ended the application, or only this page, and offers to recover it.
 * `recording` is the entry of a recording that was interrupted, too.
 */
export function endInterruptedDictations(recording?: number): void {
  const interrupted = [...endInterruptedEntries(), ...(recording ? [recording] : [])]
  if (!interrupted.length) return
  // The hotkey recovers only the latest recording. The others are in the history.
  const isRecoverable = interrupted.some(isLatestRecording)
  window.desktopAPI.sendTranscriptionStatus(isRecoverable ? 'interrupted-recoverable' : 'interrupted')
}
