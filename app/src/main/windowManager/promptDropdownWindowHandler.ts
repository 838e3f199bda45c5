/** The window of the prompt menu, which opens beside the floating button. */
import { promptDropdownSize } from '../../shared/promptWindows'
import { createPromptWindow } from './promptWindow'
import { windowOnDemand } from './windowOnDemand'

export const { get: getPromptDropdownWindow, ensure: ensurePromptDropdownWindow } = windowOnDemand(() =>
  createPromptWindow('dropdown', promptDropdownSize('cloud')),
)
