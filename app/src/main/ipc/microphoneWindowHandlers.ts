/*
 * Registers the main-process side of the microphone window's messages. Channels set up with answer
 * return a value to the page that asked, while those set up with listen only act. Position and
 * size changes go through windowManager, whereas opacity and mouse handling are applied to the
 * window itself. For a reset, a position sync or the language menu, the handler sends the
 * microphone window a message, and its page does the rest.
 */
import { answer, listen, sendToWindow } from '../messaging/channels'
import { getMicrophoneHiddenState } from '../microphoneVisibilityController'
import {
  getWindow,
  positionMicrophoneWindow,
  resizeMicrophoneWindow,
  setMicrophonePointerTracking,
} from '../windowManager'

/** Channels for the floating microphone window, used mostly by its own page to position, size and show the button. */
export function setupMicrophoneWindowHandlers(): void {
  // Looked up again for each message rather than kept, because the handlers are registered once
  // and the window may be missing when a message arrives. Hence the optional chaining wherever it
  // is used.
  const microphoneWindow = () => getWindow('microphone')
  const currentPosition = () => {
    const bounds = microphoneWindow()?.getBounds()
    return bounds ? { x: bounds.x, y: bounds.y } : null
  }

  answer('get-microphone-hidden-state', getMicrophoneHiddenState)
  answer('get-microphone-window-position', currentPosition)
  // Turns the undefined of a missing window into null, the same empty answer that currentPosition
  // gives.
  answer('get-microphone-window-bounds', () => microphoneWindow()?.getBounds() ?? null)
  listen('set-microphone-window-position', (_event, x, y) => positionMicrophoneWindow(x, y))
  listen('set-microphone-window-size', (_event, width, height) => {
    console.log('set-microphone-window-size: received width:', width, 'height:', height)
    resizeMicrophoneWindow(width, height)
  })
  listen('set-microphone-window-opacity', (_event, opacity) => {
    console.log('set-microphone-window-opacity: received opacity:', opacity)
    microphoneWindow()?.setOpacity(opacity)
  })
  listen('set-microphone-ignore-mouse-events', (_event, ignore, options) => {
    microphoneWindow()?.setIgnoreMouseEvents(ignore, options ?? {})
  })
  listen(
    'set-microphone-pointer-tracking',
    (_event, enabled) => setMicrophonePointerTracking(enabled),
    () => {},
  )

  listen('reset-microphone-position', () => {
    console.log('reset-microphone-position: Resetting microphone to default position')
    sendToWindow(microphoneWindow(), 'reset-position')
  })
  listen('sync-window-position', () => {
    console.log('sync-window-position: Syncing current microphone window position to renderer')
    const position = currentPosition()
    // Tests for a missing window, not for zero: { x: 0, y: 0 } is an object and therefore still
    // sent.
    if (position) {
      console.log('sync-window-position: Sending position update:', position)
      sendToWindow(microphoneWindow(), 'update-window-position', position)
    } else {
      console.warn('sync-window-position: Could not get current microphone window position')
    }
  })
  listen('open-microphone-language-menu', () => sendToWindow(microphoneWindow(), 'open-language-menu'))
}
