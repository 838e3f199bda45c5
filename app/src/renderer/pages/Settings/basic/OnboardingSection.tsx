/*
 * Offers a row whose button navigates to the onboarding screen within the app. It stores nothing
 * itself: the click changes the route, and the path comes from the module that also serves the
 * main screen.
 */
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { Button } from '../../../components/ui/Button'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { ONBOARDING_PATH } from '../../../runtime/useMainScreen'
import { SettingsGroupCard } from '../SettingsGroupCard'

export function OnboardingSection() {
  const { t } = useTranslation('settings', { keyPrefix: 'basic' })
  const navigate = useNavigate()
  return (
    <SettingsGroupCard title={t('sections.onboarding')}>
      <SettingsRow label={t('onboarding.title')} description={t('onboarding.desc')}>
        <Button variant="outline" size="sm" onClick={() => navigate(ONBOARDING_PATH)}>
          {t('onboarding.open')}
        </Button>
      </SettingsRow>
    </SettingsGroupCard>
  )
}
