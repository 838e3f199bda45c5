/*
 * Shows the switch for starting the app with the system, or a button to the system's settings if
 * the user has blocked it there. What can be shown depends on an answer from the desktop API,
 * while the switch's position comes from the settings form, which also takes the change.
 */
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { saveAutoLaunchEnabled } from '../../../../services/settings'
import type { AutoLaunchSupport } from '../../../../shared/system'
import { Button } from '../../../components/ui/Button'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { SettingsGroupCard } from '../SettingsGroupCard'
import { SwitchRow } from '../SwitchRow'
import type { SettingsForm } from '../useSettingsForm'

export function StartupSection({ values, change }: SettingsForm) {
  const { t } = useTranslation('settings', { keyPrefix: 'basic' })
  const support = useAutoLaunchSupport()
  // Support is undefined until the first answer and stays so if that read fails. The switch
  // remains usable then, as only an explicit false disables it.
  const isUnavailable = support?.togglable === false
  return (
    <SettingsGroupCard title={t('sections.startup')}>
      {support?.blockedByUser ? (
        <SettingsRow label={t('startup.label')} description={t('startup.blocked')}>
          <Button variant="outline" size="sm" onClick={() => window.desktopAPI.openAutoLaunchSettings()}>
            {t('startup.openSettings')}
          </Button>
        </SettingsRow>
      ) : (
        <SwitchRow
          id="auto-launch"
          label={t('startup.label')}
          description={t(isUnavailable ? 'startup.unavailable' : 'startup.desc')}
          disabled={isUnavailable}
          checked={values.autoLaunchEnabled}
          onChange={(autoLaunchEnabled) => change({ autoLaunchEnabled })}
        />
      )}
    </SettingsGroupCard>
  )
}

/** Read again whenever the user comes back, perhaps from the system's own settings. */
function useAutoLaunchSupport(): AutoLaunchSupport | undefined {
  const [support, setSupport] = useState<AutoLaunchSupport>()
  useEffect(() => {
    async function read() {
      try {
        const answer = await window.desktopAPI.getAutoLaunchSupport()
        // If auto launch is managed outside the app, the reported state replaces the stored
        // setting.
        if (answer.managedExternally) saveAutoLaunchEnabled(answer.enabled)
        setSupport(answer)
      } catch (error) {
        // The last answer stays in place, and the next focus tries again.
        console.warn('SettingsPage: Failed to read auto launch support', error)
      }
    }
    void read()
    window.addEventListener('focus', read)
    return () => window.removeEventListener('focus', read)
  }, [])
  return support
}
