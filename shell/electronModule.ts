import type { Application } from './app/application'
import { refuseUnknown } from './missing'
import { ipcMain } from './requests'
import { BrowserWindow } from './windows/browserWindow'

/** What `require('electron')` answers in the main process. */
export function createElectron(app: Application['app']) {
  return refuseUnknown({ app, BrowserWindow, ipcMain }, 'electron')
}
