/** Cancellation of a running regeneration. */
import { createError, errorCode } from '../../shared/errors'
import type { TriggerSource } from '../../shared/recordingState'
import { on } from '../windowEvents'

export const REGENERATION_CANCELLED = 'REGENERATION_CANCELLED'

export const isRegenerationCancelled = (error: unknown): boolean => errorCode(error) === REGENERATION_CANCELLED

/** The cancel hotkey is reserved for recordings, so it is not among these. */
const EXPLICIT_CANCEL_SOURCES: TriggerSource[] = ['microphone-ui', 'tooltip-dismiss']

/**
 * The caller must `end` the run. The signal is also aborted by an account switch, and when the user cancels the history entry
 * that shows the run.
 */
export function beginCancellableRegeneration(entryTimestamp?: number): { signal: AbortSignal; end: () => void } {
  const run = new AbortController()
  const cancel = () => run.abort(createError(REGENERATION_CANCELLED, 'Regeneration cancelled'))
  const unsubscribe = window.desktopAPI.onCancelRecording((_event, { source }) => {
    if (EXPLICIT_CANCEL_SOURCES.includes(source)) cancel()
  })
  const stopListening = on('storage-namespace-changed', cancel)
  const stopWatchingEntry = on('history-entry-cancelled', ({ timestamp }) => {
    if (timestamp === entryTimestamp) cancel()
  })
  return {
    signal: run.signal,
    end() {
      unsubscribe()
      stopListening()
      stopWatchingEntry()
    },
  }
}
