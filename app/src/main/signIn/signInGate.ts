import type { AuthState } from '../../shared/signIn'
import { setDictationBlocked } from '../appState'
import { listen } from '../messaging/channels'
import { forgetSettingsUpdates, sendSettingsUpdate } from '../messaging/settingsUpdates'
import { registerGlobalShortcuts, unregisterGlobalShortcuts } from '../shortcutHandler'
import { requestTrayUpdate } from '../tray/trayUpdates'

/** The sign-in state that the main window last reported. */
let authState: AuthState = 'locked'

export const getAuthState = (): AuthState => authState

/**
 * Blocks dictation until a user is signed in. The main page reports the state, and it is relayed to the other windows.
 */
export function setupSignInGate(): void {
  listen('auth-state-update', (_event, state) => {
    authState = state
    setDictationBlocked(state !== 'authenticated')
    if (state === 'authenticated') registerGlobalShortcuts()
    else unregisterGlobalShortcuts()
    forgetSettingsUpdates()
    broadcastAuthState()
    requestTrayUpdate()
  })
}

export function broadcastAuthState(): void {
  try {
    sendSettingsUpdate('auth_state', authState, ['main', 'microphone'])
  } catch (error) {
    console.error('Failed to broadcast auth state', error)
  }
}
