/** The one place where the main process creates and finds its windows. */
import type { BrowserWindow } from 'electron'
import type { WindowName } from '../../shared/channels'
import { getMainWindow } from './mainWindowHandler'

export { createMainWindow, getMainWindow } from './mainWindowHandler'

const windowsByName: Partial<Record<WindowName, () => BrowserWindow | undefined>> = {
  main: getMainWindow,
}

/** Those of the named windows that exist. */
export function getWindows(names: readonly WindowName[]): BrowserWindow[] {
  return names.flatMap((name) => {
    const window = windowsByName[name]?.()
    return window && !window.isDestroyed() ? [window] : []
  })
}
