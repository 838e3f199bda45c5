import type { RecordingMode } from '../shared/recordingState'

interface CancelMessage {
  source?: string
  localActionId?: string | null
}

/** The capture in progress when the message arrives. */
interface Capture {
  localActionId?: string | null
  mode?: RecordingMode | null
  isLocal: boolean
}

/**
 * Ask in Local mode drops its own voice command with a cancel message. Returns true for every such message, so that a
 * late one never cancels another recording, and calls `discard` only when it names the capture in progress.
 */
export function consumeLocalCommandDiscard(
  payload: CancelMessage | undefined,
  capture: Capture,
  discard: () => void,
): boolean {
  if (payload?.source !== 'local-actions') return false
  const isOwnCommand = Boolean(payload.localActionId) && payload.localActionId === capture.localActionId
  if (isOwnCommand && capture.mode === 'prompt' && capture.isLocal) discard()
  return true
}
