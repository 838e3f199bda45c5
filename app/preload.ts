/** The preload script. It runs in each window before the page, isolated from it, and exposes four objects to it. */
import { contextBridge } from 'electron'
import { createAuthBridge } from './src/preload/auth'
import { askSync, raiseListenerLimit } from './src/preload/calls'
import { createDesktopAPI } from './src/preload/desktopAPI'
import { readAtStart, readPublicConfig } from './src/preload/publicConfig'
import { createSecureStorage } from './src/preload/secureStorage'
import { silenceConsole } from './src/preload/silenceConsole'

silenceConsole()
raiseListenerLimit()
const isLocalModeActive = readAtStart(() => askSync('local-mode:get-startup-active'), false) === true

contextBridge.exposeInMainWorld('VudedirConfig', readPublicConfig())
contextBridge.exposeInMainWorld('vudedirSecureStorage', createSecureStorage())
contextBridge.exposeInMainWorld('desktopAPI', createDesktopAPI(isLocalModeActive))
contextBridge.exposeInMainWorld('vudedirAuth', createAuthBridge())
