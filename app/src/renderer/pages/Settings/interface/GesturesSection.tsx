/*
 * Lets the user turn on the mouse and double-tap gestures. The row for dictation by double tap
 * appears on macOS and Windows, the one for asking on Windows alone, and the middle-click choice
 * on every system. Values are read through useMainSetting, and changes are saved at once through
 * saveOrReport.
 */
import { useTranslation } from 'react-i18next'
import {
  getEnableDoubleTapContextAction,
  getEnableDoubleTapDictation,
  getEnableMiddleClickDictation,
  getMiddleClickDictationMode,
  saveEnableDoubleTapContextAction,
  saveEnableDoubleTapDictation,
  saveEnableMiddleClickDictation,
  saveMiddleClickDictationMode,
} from '../../../../services/settings'
import type { MiddleClickMode } from '../../../../shared/mainSettings'
import { isMac, isWindows } from '../../../../shared/operatingSystem'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { useMainSetting } from '../../../hooks/useSetting'
import { SegmentedRadioGroup } from '../SegmentedRadioGroup'
import { SettingsGroupCard } from '../SettingsGroupCard'
import { SwitchRow } from '../SwitchRow'
import { saveOrReport } from '../saveOrReport'

/**
 * Joins two stored settings, an on/off flag and a mode, into the one choice that the radio group
 * shows.
 */
type WheelChoice = MiddleClickMode | 'off'

/**
 * The flag decides first: with 'double' stored but the flag off, the choice is 'off'.
 */
const getWheelChoice = async (): Promise<WheelChoice> =>
  (await getEnableMiddleClickDictation()) ? getMiddleClickDictationMode() : 'off'

/**
 * Writes the choice back as the two settings that getWheelChoice reads.
 */
async function saveWheelChoice(choice: WheelChoice): Promise<void> {
  // The mode is stored before the flag, so turning the gesture on does not start it with the
  // previous mode. If this save rejects, the flag stays as it was. For 'off' the stored mode is
  // left alone.
  if (choice !== 'off') await saveMiddleClickDictationMode(choice)
  await saveEnableMiddleClickDictation(choice !== 'off')
}

export function GesturesSection() {
  const { t } = useTranslation('settings', { keyPrefix: 'interface.hotkeys' })
  // Both double-tap settings are read on every system, because hooks must run in the same order on
  // each render. Only the rows are conditional.
  const doubleTapDictates = useMainSetting(getEnableDoubleTapDictation)
  const doubleTapAsks = useMainSetting(getEnableDoubleTapContextAction)
  const wheelChoice = useMainSetting(getWheelChoice)

  return (
    <SettingsGroupCard title={t('gesturesTitle')}>
      {(isMac || isWindows) && (
        <SwitchRow
          id="double-tap-dictation"
          label={t('doubleTapTitle', { keyName: isMac ? 'Option' : 'Alt' })}
          description={t('doubleTapDictationDesc')}
          checked={doubleTapDictates}
          onChange={(isOn) => saveOrReport(() => saveEnableDoubleTapDictation(isOn))}
        />
      )}
      {isWindows && (
        <SwitchRow
          id="double-tap-ask"
          label={t('doubleTapCtrl')}
          description={t('doubleTapContextDesc')}
          checked={doubleTapAsks}
          onChange={(isOn) => saveOrReport(() => saveEnableDoubleTapContextAction(isOn))}
        />
      )}
      <SettingsRow label={t('middleClickTitle')} description={t('middleClickHint')}>
        <SegmentedRadioGroup
          ariaLabel={t('middleClickTitle')}
          value={wheelChoice}
          options={[
            { value: 'off', label: t('middleClickOff') },
            { value: 'single', label: t('middleClickSingle') },
            { value: 'double', label: t('middleClickDouble') },
          ]}
          onChange={(choice) => saveOrReport(() => saveWheelChoice(choice))}
        />
      </SettingsRow>
    </SettingsGroupCard>
  )
}
