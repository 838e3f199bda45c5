import type { AuthState } from '../../shared/signIn'
import { setDictationBlocked } from '../appState'
import { listen } from '../messaging/channels'
import { forgetSettingsUpdates, sendSettingsUpdate } from '../messaging/settingsUpdates'
import { registerGlobalShortcuts, unregisterGlobalShortcuts } from '../shortcutHandler'
import { requestTrayUpdate } from '../tray/trayUpdates'

/** The main window's last word on who is signed in. */
let authState: AuthState = 'locked'

export const getAuthState = (): AuthState => authState

/** Nobody dictates before signing in: the main window's page reports the state, and the other windows learn it here. */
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
