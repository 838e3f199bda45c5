/** How the user stops a recording from being transcribed again. */
import { createError } from '../../shared/errors'
import type { TriggerSource } from '../../shared/recordingState'
import { on } from '../windowEvents'

export const REGENERATION_CANCELLED = 'REGENERATION_CANCELLED'

/** Only who sees that a text is being made can mean to cancel that; the hotkey is for recordings. */
const SOURCES_WITH_A_VIEW: TriggerSource[] = ['microphone-ui', 'tooltip-dismiss']

/** Whoever begins a run ends it as well. The signal also ends what was begun for an account that has signed out. */
export function beginCancellableRegeneration(): { signal: AbortSignal; end: () => void } {
  const run = new AbortController()
  const cancel = () => run.abort(createError(REGENERATION_CANCELLED, 'Regeneration cancelled'))
  const unsubscribe = window.desktopAPI.onCancelRecording((_event, { source }) => {
    if (SOURCES_WITH_A_VIEW.includes(source)) cancel()
  })
  const stopListening = on('storage-namespace-changed', cancel)
  return {
    signal: run.signal,
    end() {
      unsubscribe()
      stopListening()
    },
  }
}
