/*
 * Controls the floating microphone button: whether it is shown, whether its position is
 * remembered, and a reset of that position. The first switch follows the button's live state
 * through a subscription, while the second shows a stored setting. Each control acts at once,
 * without the settings form.
 */
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { getRememberPosition, setMicrophoneHidden, setRememberPosition } from '../../../../services/settings'
import { followMicrophoneHidden } from '../../../../services/settings/microphoneSettings'
import { Button } from '../../../components/ui/Button'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { useSetting } from '../../../hooks/useSetting'
import { SettingsGroupCard } from '../SettingsGroupCard'
import { SwitchRow } from '../SwitchRow'

export function FloatingButtonSection() {
  const { t } = useTranslation('settings', { keyPrefix: 'interface.floating' })
  const isShown = useButtonShown()
  const remembersPosition = useSetting(getRememberPosition)

  return (
    <SettingsGroupCard title={t('title')}>
      <SwitchRow
        id="show-floating-button"
        label={t('showLabel')}
        checked={isShown}
        onChange={(isOn) => setMicrophoneHidden(!isOn)}
      />
      <SwitchRow
        id="remember-position"
        label={t('rememberLabel')}
        description={t('rememberDesc')}
        checked={remembersPosition}
        onChange={setRememberPosition}
      />
      <SettingsRow label={t('positionLabel')} description={t('resetDesc')}>
        <Button variant="outline" size="sm" onClick={() => window.desktopAPI.resetMicrophonePosition()}>
          {t('resetButton')}
        </Button>
      </SettingsRow>
    </SettingsGroupCard>
  )
}

/** Not the stored setting: the tray can hide the button, and every start shows it again. */
function useButtonShown(): boolean | undefined {
  // Undefined until the first report arrives. A click on the switch does not set this state; it
  // moves when followMicrophoneHidden reports the change.
  const [isShown, setShown] = useState<boolean>()
  // The service speaks of hidden and the switch of shown, so the value is inverted here and once
  // more in onChange. What the call returns becomes the effect's cleanup.
  useEffect(() => followMicrophoneHidden((isHidden) => setShown(!isHidden)), [])
  return isShown
}
