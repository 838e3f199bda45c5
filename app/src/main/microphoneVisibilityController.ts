/**
 * Whether the user has hidden the floating button. Its page hides the button, never the window, and the pages' settings
 * persist the value.
 */
import { sendSettingsUpdate } from './messaging/settingsUpdates'
import { requestTrayUpdate } from './tray/trayUpdates'

let isHidden = false
const listeners = new Set<(hidden: boolean) => void>()

export const getMicrophoneHiddenState = (): boolean => isHidden

/** Pass `broadcast: false` when the windows already know. Returns the resulting state. */
export function setMicrophoneHiddenState(value: boolean, { broadcast = true } = {}): boolean {
  const hidden = Boolean(value)
  if (hidden === isHidden) return isHidden
  isHidden = hidden
  console.log('Microphone visibility controller: Hidden state updated to', isHidden)
  if (broadcast) sendSettingsUpdate('microphoneHidden', isHidden, ['main', 'microphone'])
  for (const listener of listeners) listener(isHidden)
  requestTrayUpdate()
  return isHidden
}

/** Returns a function that removes the listener. */
export function onMicrophoneHiddenStateChange(listener: (hidden: boolean) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
