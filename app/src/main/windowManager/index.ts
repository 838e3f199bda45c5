/** The one place where the main process creates and finds its windows. */

import type { BrowserWindow } from 'electron'
import type { WindowName } from '../../shared/channels'
import { getAskWindow } from './askWindowHandler'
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
export { ensurePromptDropdownWindow } from './promptDropdownWindowHandler'
export { ensurePromptSubmenuWindow } from './promptSubmenuWindowHandler'
export {
  getPromptSubmenuState,
  hidePromptSubmenu,
  hidePromptWindows,
  movePromptDropdown,
  placePromptDropdown,
  returnFocusFromPromptWindows,
  setPromptDropdownVisibility,
  showPromptDropdown,
  showPromptSubmenu,
} from './promptWindowController'
export { ensureTooltipWindow } from './tooltipWindowHandler'

/**
 * Holds the getters rather than the windows, so that each lookup sees the state of that moment,
 * including a window created after this module was loaded. The Record type makes the compiler
 * demand an entry for each WindowName.
 */
const windowsByName: Record<WindowName, () => BrowserWindow | undefined> = {
  main: getMainWindow,
  microphone: getMicrophoneWindow,
  promptDropdown: getPromptDropdownWindow,
  promptSubmenu: getPromptSubmenuWindow,
  tooltip: getTooltipWindow,
  ask: getAskWindow,
}

/** The named window, while it exists. */
export function getWindow(name: WindowName): BrowserWindow | undefined {
  const window = windowsByName[name]()
  // A getter can still hand out a destroyed window: the one for the main window returns a variable
  // that is not cleared on closing. For a missing window the optional call gives undefined, which
  // is not equal to false, so a missing and a destroyed window both come back as undefined.
  // getWindows turns that into an empty array, which flatMap drops.
  return window?.isDestroyed() === false ? window : undefined
}

/** Those of the named windows that exist. */
export const getWindows = (names: readonly WindowName[]): BrowserWindow[] =>
  names.flatMap((name) => getWindow(name) ?? [])
