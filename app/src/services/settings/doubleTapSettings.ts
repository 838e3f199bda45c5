/** Gestures of single keys and buttons. The main process listens for them and follows each change at once. */
import { mainSetting } from './mainSetting'

export const { get: getEnableDoubleTapDictation, save: saveEnableDoubleTapDictation } =
  mainSetting('enableDoubleTapDictation')

/** On Windows; on macOS the chord of Control and Option does the same. */
export const { get: getEnableDoubleTapContextAction, save: saveEnableDoubleTapContextAction } =
  mainSetting('enableDoubleTapContextAction')

export const { get: getEnableMiddleClickDictation, save: saveEnableMiddleClickDictation } =
  mainSetting('enableMiddleClickDictation')

export const { get: getMiddleClickDictationMode, save: saveMiddleClickDictationMode } = mainSetting(
  'middleClickDictationMode',
  (mode) => (mode === 'double' ? 'double' : 'single'),
)
