/**
 * Notifies windows of changed settings, and remembers the last value sent for each so that repeats can be dropped. The
 * main process must send its own changes through here too; otherwise the remembered value goes stale, and the user's
 * next change could be dropped as a repeat.
 */
import type { WindowName } from '../../shared/channels'
import type { SettingsUpdateName } from '../../shared/settingsUpdates'
import { sendToWindows } from './channels'

const lastSent = new Map<SettingsUpdateName, string | undefined>()

export function sendSettingsUpdate(key: SettingsUpdateName, value: unknown, windows: readonly WindowName[]): void {
  lastSent.set(key, JSON.stringify(value))
  sendToWindows(windows, 'settings-update', key, value)
}

/** Whether the windows already have this value. Values are compared as JSON, so key order matters. */
export function isRepeatedSettingsUpdate(key: SettingsUpdateName, value: unknown): boolean {
  return lastSent.get(key) === JSON.stringify(value)
}

/** Another account has its own settings, so none of its updates is a repeat. */
export function forgetSettingsUpdates(): void {
  lastSent.clear()
}
