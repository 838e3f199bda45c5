import { mainSetting } from './mainSetting'

/** Whether a paste fits its capitals, final period and blanks to the characters around the caret. */
export const { get: getCaretContextEnabled, save: saveCaretContextEnabled } = mainSetting('caretContextCapitalization')
