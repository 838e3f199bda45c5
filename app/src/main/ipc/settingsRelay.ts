/** Passes a setting that one window changed on to the others. */
import type { WindowName } from '../../shared/channels'
import { setMicrophoneHiddenState } from '../microphoneVisibilityController'
import { isRepeatedSettingsUpdate, sendSettingsUpdate } from '../settingsUpdates'
import { listen } from './channels'

/** The sender hears its own update, too; windows store what they receive without sending it again. */
const RECIPIENTS: readonly WindowName[] = ['microphone', 'main', 'promptDropdown', 'promptSubmenu', 'ask']

/** Settings that hold texts which the user wrote: they stay out of the log. */
const PRIVATE_SETTINGS = ['prompts', 'gptPrompt']

export function setupSettingsRelay(): void {
  listen('settings-update', (_event, key, value) => {
    if (isRepeatedSettingsUpdate(key, value)) return
    const shown = PRIVATE_SETTINGS.includes(key) ? '[redacted]' : JSON.stringify(value)
    console.log(`IPC: settings-update received for ${key}: ${shown}. Broadcasting to renderer windows.`)
    if (key === 'microphoneHidden') setMicrophoneHiddenState(Boolean(value), { broadcast: false })
    sendSettingsUpdate(key, value, RECIPIENTS)
  })
}
