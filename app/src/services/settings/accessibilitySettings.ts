import { onOff, setting } from './setting'

/** Kept for the whole computer and not for an account, because that is how macOS grants the permission. */
export const { get: wasAskedForAccessibility, save: saveAskedForAccessibility } = setting({
  key: 'vudedir-asked-for-accessibility',
  scope: 'device',
  stored: 'text',
  fallback: false,
  ...onOff,
})
