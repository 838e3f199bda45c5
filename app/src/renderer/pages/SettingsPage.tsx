/*
 * Renders the settings page's title, with the select for the interface language as the action in
 * its header.
 */
import { useTranslation } from 'react-i18next'
import { Page } from '../components/layout/Page'
import { UiLanguageSelect } from '../components/UiLanguageSelect'

export function SettingsPage() {
  const { t } = useTranslation('settings')
  return (
    <Page
      title={t('page.title')}
      actions={<UiLanguageSelect id="settings-header-ui-language-select" triggerClassName="h-8 w-20" />}
    />
  )
}
