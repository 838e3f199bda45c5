import { getEnableDoubleTapDictation } from '../../services/settings/doubleTapSettings'
import { isMac, isWindows } from '../../shared/operatingSystem'
import { useMainSetting } from './useSetting'

/** Whether a double tap starts a dictation. Linux has no listener for it, whatever the setting says. */
export const useDoubleTapDictation = () => useMainSetting(getEnableDoubleTapDictation) !== false && (isMac || isWindows)
