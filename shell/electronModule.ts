/*
 * Assembles the object that the application receives as its `electron` module. Most members are
 * ready-made imports, while the session, net and safe storage are created here from the parts that
 * the caller supplies. The session and net share one rules object, so both work with the same web
 * request rules.
 */
import { join } from 'node:path'
import type { Application } from './app/application'
import { refuseUnknown } from './missing'
import { createNet } from './network/net'
import { createSession } from './network/session'
import type { WebRequestRules } from './network/webRequest'
import { ipcMain } from './requests'
import { ClipboardItem, clipboard } from './system/clipboard'
import { dialog } from './system/dialog'
import { shell } from './system/externalPrograms'
import { globalShortcut } from './system/globalShortcut'
import { Menu, MenuItem } from './system/menu'
import { nativeImage } from './system/nativeImage'
import { Notification, nativeTheme, powerMonitor, systemPreferences, Tray } from './system/recorded'
import { createSafeStorage } from './system/safeStorage'
import type { createScreen } from './system/screen'
import { utilityProcess } from './system/utilityProcess'
import { BrowserWindow } from './windows/browserWindow'

/** What `require('electron')` returns in the main process. */
export function createElectron(parts: {
  app: Application['app']
  rules: WebRequestRules
  screen: ReturnType<typeof createScreen>['screen']
}) {
  const { app, rules, screen } = parts
  // The path is passed as a function, so `userData` is not looked up on this line but whenever
  // safe storage asks for it.
  const safeStorage = createSafeStorage(() => join(app.getPath('userData'), 'safeStorage.key'))
  const windows = { BrowserWindow, Menu, MenuItem, Notification, Tray, dialog, screen }
  const system = {
    ClipboardItem,
    clipboard,
    globalShortcut,
    nativeImage,
    nativeTheme,
    powerMonitor,
    safeStorage,
    net: createNet(rules, app.commandLine),
    shell,
    systemPreferences,
    utilityProcess,
  }
  // The complete object goes through `refuseUnknown` last, together with the module name, so every
  // member has to be added before this call.
  return refuseUnknown({ app, ipcMain, session: createSession(rules), ...windows, ...system }, 'electron')
}
