import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { withLimit } from '../../../../utils/withLimit'
import { Button } from '../../../components/ui/Button'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { handleProfileUpdate } from '../../../runtime/accountProfile'
import { SettingsGroupCard } from '../SettingsGroupCard'

const PATIENCE_MS = 8000

export function OnboardingSection() {
  const { t } = useTranslation('settings', { keyPrefix: 'basic' })
  const [isOpening, setOpening] = useState(false)

  /** The main window shows the onboarding for every profile that has not completed it. */
  async function resetOnboarding() {
    setOpening(true)
    try {
      await withLimit('The profile update', PATIENCE_MS, handleProfileUpdate({ onboarding_completed_at: null }))
    } catch (error) {
      console.error('Failed to reset onboarding:', error)
      toast.error(t('onboarding.failed'))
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
