import { mainSetting } from './mainSetting'

/** Whether a paste adapts its capitalisation, final period and spacing to the text around the caret. */
export const { get: getCaretContextEnabled, save: saveCaretContextEnabled } = mainSetting('caretContextCapitalization')
