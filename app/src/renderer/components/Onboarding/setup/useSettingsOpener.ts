import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'

/** Turns a request for a page of the system's settings into a button's action, which tells the user if it fails. */
export function useSettingsOpener() {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.setup' })
  return (open: () => Promise<{ success: boolean }>) => async () => {
    if (!(await open()).success) toast.error(t('settingsUnavailable'))
  }
}
