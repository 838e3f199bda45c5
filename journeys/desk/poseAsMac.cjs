/** Like `poseAsWindows.cjs`, for macOS. The update client is a stand-in that always finds and downloads version 9.0.0. */
const { execFileSync } = require('node:child_process')
const { EventEmitter } = require('node:events')
const { appendFileSync } = require('node:fs')
const Module = require('node:module')
const { isMainThread } = require('node:worker_threads')
const koffi = require('koffi')

require('uiohook-napi')
if (isMainThread) Object.defineProperty(process, 'platform', { value: 'darwin' })

/** Programs on this display copy and paste with Control. */
const KEYS = { 8: 'c', 9: 'v', 55: 'Control_L', 56: 'Shift_L', 58: 'Alt_L', 59: 'Control_L' }

/** The functions of macOS that the application calls. The others find nothing. */
const mac = {
  CGEventCreateKeyboardEvent: (_source, code, isDown) => ({ code, isDown }),
  CGEventPost: (_location, { code, isDown }) => execFileSync('xdotool', [isDown ? 'keydown' : 'keyup', KEYS[code]]),
}
koffi.load = () => ({
  func: (declaration) => mac[/(\w+)(\(|$)/.exec(declaration)[1]] ?? (() => 0),
  symbol: () => 0,
})
koffi.decode = () => 0

const record = (call, ...args) => appendFileSync(process.env.SHELL_RECORD, `${JSON.stringify({ call, args })}\n`)
const update = { version: '9.0.0' }

const autoUpdater = Object.assign(new EventEmitter(), {
  setFeedURL: ({ url }) => record('autoUpdater.setFeedURL', url),
  async checkForUpdates() {
    autoUpdater.emit('checking-for-update')
    autoUpdater.emit('update-available', update)
    return { isUpdateAvailable: true }
  },
  async downloadUpdate() {
    autoUpdater.emit('update-downloaded', update)
  },
  // As in Electron, the windows close before the quit event is emitted.
  quitAndInstall() {
    record('autoUpdater.quitAndInstall')
    const { app, BrowserWindow } = require('electron')
    for (const window of BrowserWindow.getAllWindows()) window.close()
    if (BrowserWindow.getAllWindows().length === 0) app.quit()
  },
})

const load = Module._load
Module._load = (request, ...rest) => {
  if (request === 'electron-updater') return { autoUpdater }
  // The application stops the key hook from another thread, which loads the Mac's binary by its path.
  return load(request.replace('uiohook-napi/prebuilds/darwin', 'uiohook-napi/prebuilds/linux'), ...rest)
}
