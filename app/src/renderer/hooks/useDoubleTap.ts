import { getEnableDoubleTapContextAction, getEnableDoubleTapDictation } from '../../services/settings/doubleTapSettings'
import { isMac, isWindows } from '../../shared/operatingSystem'
import { useMainSetting } from './useSetting'

/** Whether a double tap starts a dictation. Linux has no listener for it, whatever the setting says. */
export const useDoubleTapDictation = () => useMainSetting(getEnableDoubleTapDictation) !== false && (isMac || isWindows)

/** Whether a double tap of Ctrl starts Ask. Only Windows has this gesture. */
export const useDoubleTapAsk = () => useMainSetting(getEnableDoubleTapContextAction) === true && isWindows
