/*
 * Puts the settings page together: one form state, created at page level, is handed whole to the
 * tabs, while the header holds a language menu and the version badge. The developer state is
 * mounted only in a development runtime.
 */
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { IS_DEVELOPMENT_RUNTIME } from '../../../services/config'
import { Page } from '../../components/layout/Page'
import { UiLanguageSelect } from '../../components/UiLanguageSelect'
import { Badge } from '../../components/ui/Badge'
import { DeveloperSettingsState } from './DeveloperSettingsState'
import { SettingsTabs } from './SettingsTabs'
import { useSettingsForm } from './useSettingsForm'

export function SettingsPage() {
  const { t } = useTranslation('settings')
  const form = useSettingsForm()
  return (
    <Page
      title={t('page.title')}
      help={<VersionBadge />}
      actions={<UiLanguageSelect id="settings-header-ui-language-select" triggerClassName="h-8 w-20" />}
    >
      <SettingsTabs {...form} />
      {IS_DEVELOPMENT_RUNTIME && <DeveloperSettingsState />}
    </Page>
  )
}

function VersionBadge() {
  const [version, setVersion] = useState('')
  useEffect(() => {
    window.desktopAPI.getAppVersion().then(setVersion, (error) => console.error('Failed to fetch app version:', error))
  }, [])
  // Nothing is drawn until the version arrives. A failed request is logged and leaves the badge
  // out.
  if (!version) return null
  return (
    <Badge variant="secondary" className="mt-0.5 ml-1 tabular-nums select-text">
      v{version}
    </Badge>
  )
}
