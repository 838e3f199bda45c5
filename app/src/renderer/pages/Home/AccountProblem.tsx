import { CloudOff } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../components/ui/Button'
import { useIsOnline } from '../../hooks/useIsOnline'
import { useAuthController } from '../../runtime/useAuthController'
import { GuideCard } from './GuideCard'

/** Takes the place of the quick start guide while dictation is locked, because the account's profile cannot be read. */
export function AccountProblem() {
  const { t } = useTranslation('common')
  const { handleRetryProfile, isProfileLoading } = useAuthController()
  return (
    <GuideCard
      role="alert"
      icon={CloudOff}
      title={t('accountProblem.title')}
      description={useIsOnline() ? t('accountProblem.service') : t('accountProblem.offline')}
    >
      <Button size="sm" disabled={isProfileLoading} onClick={handleRetryProfile}>
        {t('retry')}
      </Button>
    </GuideCard>
  )
}
