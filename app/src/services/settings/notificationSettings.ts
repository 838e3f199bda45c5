import { onOff, setting, someText } from './setting'

export const { get: getUpdateNotificationsEnabled, save: saveUpdateNotificationsEnabled } = setting<boolean>({
  key: 'update_notifications_enabled',
  scope: 'account',
  stored: 'json',
  fallback: true,
  ...onOff,
})

/** The last version that a notice announced, so that it is announced once. */
const notifiedVersion = setting<string>({
  key: 'update_notification_last_version',
  scope: 'account',
  stored: 'text',
  fallback: '',
  read: someText,
})
export const getNotifiedUpdateVersion = notifiedVersion.get

export function saveNotifiedUpdateVersion(version: string): void {
  if (version) notifiedVersion.save(version)
}
