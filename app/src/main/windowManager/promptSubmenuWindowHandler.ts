/** The window of the lists that open beside a row of the prompt menu, or alone beside the floating button. */
import { createPromptWindow } from './promptWindow'
import { windowOnDemand } from './windowOnDemand'

export const { get: getPromptSubmenuWindow, ensure: ensurePromptSubmenuWindow } = windowOnDemand(() =>
  createPromptWindow('submenu', { width: 252, height: 240 }, '?view=submenu'),
)
