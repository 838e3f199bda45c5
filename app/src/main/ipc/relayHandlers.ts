/** Relays messages from one window to the others. The sender receives them too. */
import type { SettingsUpdateName } from '../../shared/settingsUpdates'
import { listen, sendToWindow, sendToWindows } from '../messaging/channels'
import { isRepeatedSettingsUpdate, sendSettingsUpdate } from '../messaging/settingsUpdates'
import { setMicrophoneHiddenState } from '../microphoneVisibilityController'
import { whenPageLoaded } from '../utils/windows'
import { getWindows } from '../windowManager'

/** These settings contain text written by the user, so their values are not logged. */
const PRIVATE_SETTINGS: SettingsUpdateName[] = ['prompts', 'gptPrompt', 'smartGlossary']

export function setupRelayHandlers(): void {
  listen('send-transcription-status', (_event, ...report) => {
    const [status, payload] = report
    const payloadType = Array.isArray(payload) ? 'array' : typeof payload
    const hasPayload = payload !== undefined && payload !== null
    console.log('send-transcription-status: received', { status, hasPayload, payloadType })
    // At a start the main page may be ready first, and offers to recover an interrupted dictation.
    for (const window of getWindows(['main', 'microphone', 'promptDropdown'])) {
      whenPageLoaded(window.webContents, () => sendToWindow(window, 'transcription-status', ...report))
    }
  })
  listen('prompts-changed', () => {
    console.log('IPC: prompts-changed received in main process. Broadcasting to renderer windows.')
    sendToWindows(['main', 'microphone', 'promptDropdown'], 'prompts-changed')
  })
  listen('settings-update', (_event, key, value) => {
    // Windows store a relayed value without sending it back, but a repeat would still wake them all.
    if (isRepeatedSettingsUpdate(key, value)) return
    const shown = PRIVATE_SETTINGS.includes(key) ? '[redacted]' : JSON.stringify(value)
    console.log(`IPC: settings-update received for ${key}: ${shown}. Broadcasting to renderer windows.`)
    if (key === 'microphoneHidden') setMicrophoneHiddenState(Boolean(value), { broadcast: false })
    sendSettingsUpdate(key, value, ['microphone', 'main', 'promptDropdown', 'promptSubmenu', 'ask'])
  })
}
