import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { updateProfile } from '../../../../services/account/supabase'
import { Button } from '../../../components/ui/Button'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { SettingsGroupCard } from '../SettingsGroupCard'

export function OnboardingSection() {
  const { t } = useTranslation('settings', { keyPrefix: 'basic' })
  const [isOpening, setOpening] = useState(false)

  /** The main window shows the onboarding for every profile that has not completed it. */
  async function resetOnboarding() {
    setOpening(true)
    try {
      const { error } = await updateProfile({ onboarding_completed_at: null })
      if (error) console.error('Failed to reset onboarding:', error)
    } catch (error) {
      console.error('Error resetting onboarding:', error)
    }
    setOpening(false)
  }

  return (
    <SettingsGroupCard title={t('sections.onboarding')}>
      <SettingsRow label={t('onboarding.title')} description={t('onboarding.desc')}>
        <Button variant="outline" size="sm" disabled={isOpening} onClick={resetOnboarding}>
          {t(isOpening ? 'onboarding.opening' : 'onboarding.open')}
        </Button>
      </SettingsRow>
    </SettingsGroupCard>
  )
}
