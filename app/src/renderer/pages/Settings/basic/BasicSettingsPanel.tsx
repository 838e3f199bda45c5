/*
 * Assembles the basic settings from sections that depend partly on the provider mode. The status
 * of the key appears with an own key, and local mode replaces the expected languages with its own
 * language section. AI actions, startup and onboarding follow in each mode.
 */
import { useTranslation } from 'react-i18next'
import { logAnalyticsEvent } from '../../../../services/analytics'
import { saveLanguageHints } from '../../../../services/settings'
import { PreferredLanguagesSelect } from '../../../components/PreferredLanguagesSelect'
import { SettingsSection } from '../../../components/ui/SettingsSection'
import type { SettingsForm } from '../useSettingsForm'
import { AiActionsSection } from './AiActionsSection'
import { LocalSpeechLanguageSection } from './LocalSpeechLanguageSection'
import { OnboardingSection } from './OnboardingSection'
import { OwnKeyStatus } from './OwnKeyStatus'
import { StartupSection } from './StartupSection'

export function BasicSettingsPanel(form: SettingsForm) {
  const { t } = useTranslation('settings', { keyPrefix: 'basic' })
  const { values, change, providerMode } = form

  // Saves the list directly, then hands it to the form so that the select shows the new choice. An
  // empty list passes through like any other.
  function changeLanguageHints(languageHints: string[]) {
    saveLanguageHints(languageHints)
    // Logs how many languages are expected, not which: choosing 'de' and 'en' sends a count of 2.
    void logAnalyticsEvent('settings_changed', {
      setting: 'expected_languages',
      expected_language_count: languageHints.length,
    })
    change({ languageHints })
  }

  return (
    <>
      {providerMode === 'bring-your-key' && <OwnKeyStatus provider={values.byokProvider} />}
      {providerMode === 'local' ? (
        <LocalSpeechLanguageSection />
      ) : (
        <SettingsSection
          title={t('sections.languages')}
          tooltip={t('preferredLanguages.helpText')}
          tooltipAriaLabel={t('preferredLanguages.helpAria')}
          tooltipDocs="core/supported-languages#expected-languages-on-mac-and-windows"
        >
          <PreferredLanguagesSelect value={values.languageHints} onChange={changeLanguageHints} />
        </SettingsSection>
      )}
      <AiActionsSection {...form} />
      <StartupSection {...form} />
      <OnboardingSection />
    </>
  )
}
