/** Gestures of single keys and buttons. The main process listens for them and follows each change at once. */
import { mainSetting, mainSwitch } from './mainSetting'

export type MiddleClickDictationMode = 'single' | 'double'

export const { get: getEnableDoubleTapDictation, save: saveEnableDoubleTapDictation } = mainSwitch(
  'enableDoubleTapDictation',
  true,
)

/** On Windows; on macOS the chord of Control and Option does the same. */
export const { get: getEnableDoubleTapContextAction, save: saveEnableDoubleTapContextAction } = mainSwitch(
  'enableDoubleTapContextAction',
  true,
)

export const { get: getEnableMiddleClickDictation, save: saveEnableMiddleClickDictation } = mainSwitch(
  'enableMiddleClickDictation',
  false,
)

export const { get: getMiddleClickDictationMode, save: saveMiddleClickDictationMode } =
  mainSetting<MiddleClickDictationMode>({
    key: 'middleClickDictationMode',
    read: (stored) => (stored === 'single' ? 'single' : 'double'),
    keep: (mode) => (mode === 'double' ? 'double' : 'single'),
  })
