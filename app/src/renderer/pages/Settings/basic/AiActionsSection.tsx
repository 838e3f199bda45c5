/*
 * Switches the AI actions on or off, links to the page that manages the prompts and, with an own
 * key, offers the context switch. The two switches work differently: the first acts through
 * `switchPrompts`, the second is an ordinary form field that can be changed while the first is on.
 */
import { useTranslation } from 'react-i18next'
import { Link } from 'react-router'
import { getEnableGpt } from '../../../../services/settings'
import { switchPrompts } from '../../../../services/settings/promptSelection'
import { buttonClasses } from '../../../components/ui/Button'
import { HelpPopover } from '../../../components/ui/HelpPopover'
import { useSetting } from '../../../hooks/useSetting'
import { SettingsGroupCard } from '../SettingsGroupCard'
import { SwitchRow } from '../SwitchRow'
import type { SettingsForm } from '../useSettingsForm'

export function AiActionsSection({ values, change, providerMode }: SettingsForm) {
  const { t } = useTranslation('settings', { keyPrefix: 'basic' })
  // Read from the settings, not from `values`, because no form change in this section carries it.
  const enableGpt = useSetting(getEnableGpt)

  function switchAiActions(isOn: boolean) {
    switchPrompts(isOn)
    // Switching off takes the context along, so it cannot stay on behind a disabled switch. This
    // happens in each provider mode, even where the context row is not shown. Switching on changes
    // no form field, so the context stays off until it is chosen.
    change(isOn ? {} : { enableContext: false })
  }

  return (
    <SettingsGroupCard title={t('sections.ai')}>
      <SwitchRow
        id="enable-prompts"
        label={t('ai.enableActions')}
        description={t('ai.enableActionsDesc')}
        checked={enableGpt}
        onChange={switchAiActions}
      >
        <Link to="/prompts" className={buttonClasses({ variant: 'outline', size: 'sm' })}>
          {t('ai.managePrompts')}
        </Link>
      </SwitchRow>
      {providerMode === 'bring-your-key' && (
        <SwitchRow
          id="enable-context"
          label={t('ai.enableContext')}
          description={t('ai.enableContextDesc')}
          checked={values.enableContext}
          onChange={(enableContext) => change({ enableContext })}
          disabled={!enableGpt}
        >
          {enableGpt && <HelpPopover label={t('ai.enableContextDesc')}>{t('ai.enableContextTip')}</HelpPopover>}
        </SwitchRow>
      )}
    </SettingsGroupCard>
  )
}
