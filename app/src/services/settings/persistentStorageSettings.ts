import { onOff, setting } from './setting'

/** Whether the account's data is also kept in a file of its own, outside the window storage. */
export const { get: getEnablePersistentStorage, save: saveEnablePersistentStorage } = setting<boolean>({
  key: 'persistent_storage_enabled',
  scope: 'account',
  stored: 'json',
  fallback: true,
  ...onOff,
})
