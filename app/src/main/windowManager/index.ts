/** The one place where the main process creates and finds its windows. */
import type { BrowserWindow } from 'electron'
import type { WindowName } from '../../shared/channels'
import { getMainWindow } from './mainWindowHandler'
import { getMicrophoneWindow } from './microphoneWindowHandler'
import { getPromptDropdownWindow } from './promptDropdownWindowHandler'
import { getPromptSubmenuWindow } from './promptSubmenuWindowHandler'
import { getTooltipWindow } from './tooltipWindowHandler'

export { createMainWindow, getMainWindow } from './mainWindowHandler'
export {
  createMicrophoneWindow,
  getMicrophoneWindow,
  resizeMicrophoneWindow,
  setMicrophonePointerTracking,
} from './microphoneWindowHandler'
export { positionMicrophoneWindow } from './microphoneWindowPositioning'
export { createPromptDropdownWindow, ensurePromptDropdownWindow } from './promptDropdownWindowHandler'
export { createPromptSubmenuWindow } from './promptSubmenuWindowHandler'
export {
  getPromptSubmenuState,
  hidePromptSubmenu,
  hidePromptWindows,
  movePromptDropdown,
  placePromptDropdown,
  setPromptDropdownVisibility,
  showPromptDropdown,
  showPromptSubmenu,
} from './promptWindowController'
export { ensureTooltipWindow } from './tooltipWindowHandler'

const windowsByName: Partial<Record<WindowName, () => BrowserWindow | undefined>> = {
  main: getMainWindow,
  microphone: getMicrophoneWindow,
  promptDropdown: getPromptDropdownWindow,
  promptSubmenu: getPromptSubmenuWindow,
  tooltip: getTooltipWindow,
}

/** Those of the named windows that exist. */
export function getWindows(names: readonly WindowName[]): BrowserWindow[] {
  return names.flatMap((name) => {
    const window = windowsByName[name]?.()
    return window && !window.isDestroyed() ? [window] : []
  })
}
