/*
 * Renders the settings page as a row of tabs over one panel per tab. Choosing a tab only
 * navigates: the new query string changes the location, and the next render derives the open tab
 * from it, so no tab state is kept here. The form from the caller is handed on to the panels that
 * need it. The local data state is shared between the account panel, which opens its dialogs, and
 * the dialogs themselves, which sit outside the panels.
 */
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { styled } from '../../components/ui/styled'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../../components/ui/Tabs'
import { AccountSettingsPanel } from './account/AccountSettingsPanel'
import { AdvancedSettingsPanel } from './advanced/AdvancedSettingsPanel'
import { AudioSettingsPanel } from './audio/AudioSettingsPanel'
import { BasicSettingsPanel } from './basic/BasicSettingsPanel'
import { InterfaceSettingsPanel } from './interface/InterfaceSettingsPanel'
import { DataDialogs } from './localData/DataDialogs'
import { useLocalDataManagement } from './localData/useLocalDataManagement'
import { SETTINGS_TAB_IDS, type SettingsTab, tabOfLocation } from './settingsTab'
import type { SettingsForm } from './useSettingsForm'

/**
 * A panel without any content is hidden, so its top margin takes up no room.
 */
const Panel = styled(TabsContent, 'mt-6 flex flex-col gap-7 rounded-xl empty:hidden')

/** The address holds the open tab, so a link from another window can change it while the page is open. */
export function SettingsTabs(form: SettingsForm) {
  const { t } = useTranslation('settings', { keyPrefix: 'tabs' })
  // Tab changes navigate with `replace`, so they add no history entries, and going back leaves the
  // settings instead of stepping through the tabs.
  const navigate = useNavigate()
  // Held here, so that a running backup and its result outlast a change of tab.
  const localData = useLocalDataManagement()
  const activeTab = tabOfLocation(useLocation())
  // The advanced tab is named after what it offers in the current mode: API keys for
  // `bring-your-key`, models otherwise. Its id in the address stays `advanced`.
  const advancedLabel = form.providerMode === 'bring-your-key' ? t('apiKeys') : t('models')
  const labelOf = (tab: SettingsTab) => (tab === 'advanced' ? advancedLabel : t(tab))

  return (
    <Tabs value={activeTab} onValueChange={(tab) => navigate({ search: `?tab=${tab}` }, { replace: true })}>
      <TabsList>
        {SETTINGS_TAB_IDS.map((tab) => (
          <TabsTrigger key={tab} value={tab}>
            {labelOf(tab)}
          </TabsTrigger>
        ))}
      </TabsList>
      <Panel value="basic">
        <BasicSettingsPanel {...form} />
      </Panel>
      <Panel value="interface">
        <InterfaceSettingsPanel />
      </Panel>
      <Panel value="audio">
        <AudioSettingsPanel {...form} />
      </Panel>
      <Panel value="advanced">
        <AdvancedSettingsPanel {...form} />
      </Panel>
      <Panel value="account">
        <AccountSettingsPanel form={form} localData={localData} />
      </Panel>
      <DataDialogs {...localData} />
    </Tabs>
  )
}
