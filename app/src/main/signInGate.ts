import type { AuthState } from '../shared/signIn'
import { setDictationBlocked } from './appState'
import { listen, sendToWindow } from './ipc/channels'
import { getWindows } from './windowManager'

/** The main window's last word on who is signed in. */
let authState: AuthState = 'locked'

/** Nobody dictates before signing in: the main window's page reports the state, and the other windows learn it here. */
export function setupSignInGate(): void {
  listen('auth-state-update', (_event, state) => {
    authState = state
    setDictationBlocked(state !== 'authenticated')
    broadcastAuthState()
  })
}

export function broadcastAuthState(): void {
  for (const window of getWindows(['main', 'microphone'])) {
    try {
      sendToWindow(window, 'settings-update', 'auth_state', authState)
    } catch (error) {
      console.error('Failed to broadcast auth state', error)
    }
  }
}
