/*
 * Shows an alert with two ways out: try to read the profile again, or log out. The explanation
 * depends on whether the machine is online, so a lost connection is not presented as a fault of
 * the service.
 */
import { CloudOff } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useIsOnline } from '../hooks/useIsOnline'
import { logOut } from '../runtime/logOut'
import { useAuthController } from '../runtime/useAuthController'
import { Button } from './ui/Button'
import { EmptyState } from './ui/EmptyState'

/** Takes the place of the pages while the signed-in account's profile cannot be read. */
export function AccountProblem() {
  // The first namespace is the default, so only the logout text needs a prefix.
  const { t } = useTranslation(['common', 'sidebarFooter'])
  const { handleRetryProfile } = useAuthController()
  return (
    <EmptyState
      role="alert"
      icon={CloudOff}
      title={t('accountProblem.title')}
      description={useIsOnline() ? t('accountProblem.service') : t('accountProblem.offline')}
      className="h-full justify-center"
    >
      <Button size="sm" onClick={handleRetryProfile}>
        {t('retry')}
      </Button>
      <Button variant="outline" size="sm" onClick={logOut}>
        {t('sidebarFooter:logout')}
      </Button>
    </EmptyState>
  )
}
