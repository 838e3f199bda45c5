import { useTranslation } from 'react-i18next'
import { useAuthController } from '../../runtime/useAuthController'
import { Button } from '../ui/Button'
import { StepHeading } from './StepHeading'

/** The sign-in continues in the system's browser and comes back as a link. */
export function BrowserStep() {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.account' })
  const { handleUseEmailInstead } = useAuthController()
  return (
    <>
      <StepHeading title={t('google.waiting')} />
      <Button variant="outline" size="lg" onClick={handleUseEmailInstead}>
        {t('google.useEmailInstead')}
      </Button>
    </>
  )
}
