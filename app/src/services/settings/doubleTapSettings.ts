/** Double-tap and middle-click triggers. The main process listens for them and applies changes immediately. */
import { mainSetting } from './mainSetting'

export const { get: getEnableDoubleTapDictation, save: saveEnableDoubleTapDictation } =
  mainSetting('enableDoubleTapDictation')

/** Windows only; macOS uses the Control+Option chord instead. */
export const { get: getEnableDoubleTapContextAction, save: saveEnableDoubleTapContextAction } =
  mainSetting('enableDoubleTapContextAction')

export const { get: getEnableMiddleClickDictation, save: saveEnableMiddleClickDictation } =
  mainSetting('enableMiddleClickDictation')

export const { get: getMiddleClickDictationMode, save: saveMiddleClickDictationMode } = mainSetting(
  'middleClickDictationMode',
  (mode) => (mode === 'double' ? 'double' : 'single'),
)
