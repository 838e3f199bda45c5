import { getMicrophoneHiddenState } from '../microphoneVisibilityController'
import { setMicrophonePointerTracking } from '../windowManager'
import { answer, listen } from './channels'

/** What pages ask of the floating microphone window. */
export function setupMicrophoneWindowHandlers(): void {
  answer('get-microphone-hidden-state', getMicrophoneHiddenState)
  listen(
    'set-microphone-pointer-tracking',
    (_event, enabled) => setMicrophonePointerTracking(enabled),
    () => {},
  )
}
