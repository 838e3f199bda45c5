/*
 * Puts the interface tab together from the sections for the floating button, hotkeys and gestures,
 * followed by a card for update notifications and one for text insertion. The three sections take
 * no props and look after their own values, so this panel reads and saves just the two settings of
 * its own cards. Both go through saveOrReport.
 */
import { useTranslation } from 'react-i18next'
import { getCaretContextEnabled, saveCaretContextEnabled } from '../../../../services/settings/caretContextSettings'
import {
  getUpdateNotificationsEnabled,
  saveUpdateNotificationsEnabled,
} from '../../../../services/settings/notificationSettings'
import { useMainSetting, useSetting } from '../../../hooks/useSetting'
import { SettingsGroupCard } from '../SettingsGroupCard'
import { SwitchRow } from '../SwitchRow'
import { saveOrReport } from '../saveOrReport'
import { FloatingButtonSection } from './FloatingButtonSection'
import { GesturesSection } from './GesturesSection'
import { HotkeysSection } from './HotkeysSection'

/** Everything on this tab is stored at once, without the form's autosave. */
export function InterfaceSettingsPanel() {
  // The sections use longer prefixes below this one, such as 'interface.hotkeys', so their texts
  // are not looked up from here.
  const { t } = useTranslation('settings', { keyPrefix: 'interface' })
  const notifiesOfUpdates = useSetting(getUpdateNotificationsEnabled)
  // The hotkey and gesture sections use this hook with asynchronous getters. Its value can be
  // undefined at first, as the fallback in HotkeysSection shows.
  const matchesCaretContext = useMainSetting(getCaretContextEnabled)
  return (
    <>
      <FloatingButtonSection />
      <HotkeysSection />
      <GesturesSection />
      <SettingsGroupCard title={t('notifications.title')}>
        <SwitchRow
          id="update-notifications"
          label={t('notifications.updatesLabel')}
          description={t('notifications.updatesDesc')}
          checked={notifiesOfUpdates}
          onChange={(isOn) => saveOrReport(() => saveUpdateNotificationsEnabled(isOn))}
        />
      </SettingsGroupCard>
      <SettingsGroupCard title={t('textInsertion.title')}>
        <SwitchRow
          id="caret-context"
          label={t('textInsertion.caretContextLabel')}
          description={t('textInsertion.caretContextDesc')}
          checked={matchesCaretContext}
          onChange={(isOn) => saveOrReport(() => saveCaretContextEnabled(isOn))}
        />
      </SettingsGroupCard>
    </>
  )
}
