/*
 * Provides the sync texts; an error code without a text, null included, gets the generic one.
 */
import { useTranslation } from 'react-i18next'

export function useSyncTexts() {
  const { t } = useTranslation('settings', { keyPrefix: 'encryptedSync' })
  return { t, errorText: (code: string | null) => t(`errors.${code}`, { defaultValue: t('errors.generic') }) }
}
