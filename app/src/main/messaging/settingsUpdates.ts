/**
 * Tells the windows of changed settings. It remembers what they last heard of each setting, so that a page that repeats a value
 * wakes nobody. Whatever the main process changes itself has to be sent from here as well: otherwise the memory would be out of
 * date, and the user's next choice could be taken for a repetition.
 */
import type { WindowName } from '../../shared/channels'
import type { SettingsUpdateName } from '../../shared/settingsUpdates'
import { sendToWindows } from './channels'

const lastSent = new Map<SettingsUpdateName, string | undefined>()

export function sendSettingsUpdate(key: SettingsUpdateName, value: unknown, windows: readonly WindowName[]): void {
  lastSent.set(key, JSON.stringify(value))
  sendToWindows(windows, 'settings-update', key, value)
}

/** Whether the windows already have this value; its members in another order make it a new one. */
export function isRepeatedSettingsUpdate(key: SettingsUpdateName, value: unknown): boolean {
  return lastSent.get(key) === JSON.stringify(value)
}

/** Another account has settings of its own, so nothing that it sends is a repetition. */
export function forgetSettingsUpdates(): void {
  lastSent.clear()
}
