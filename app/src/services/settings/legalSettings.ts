import { setting, someText } from './setting'

/** When the user accepted the terms on this device. It is copied to the account's profile after sign-in. */
export const {
  get: getLegalAcceptedAt,
  save: saveLegalAcceptedAt,
  clear: clearLegalAcceptedAt,
} = setting<string | undefined>({
  key: 'vudedir_legal_accepted_at',
  scope: 'device',
  stored: 'text',
  fallback: undefined,
  read: someText,
})
