/** Like `poseAsWindows.cjs`, for macOS. The update client is a stand-in that always finds and downloads version 9.0.0. */
const { EventEmitter } = require('node:events')
const { appendFileSync } = require('node:fs')
const Module = require('node:module')
const { isMainThread } = require('node:worker_threads')

require('uiohook-napi')
const robot = require('@jitsi/robotjs')
if (isMainThread) Object.defineProperty(process, 'platform', { value: 'darwin' })

// Left alone, the injector prefers display :0 to DISPLAY, and types on another test's desk or on the real desktop.
robot.setXDisplayName(process.env.DISPLAY)
// Programs on this display paste with Control.
const { keyTap } = robot
robot.keyTap = (key, modifiers) =>
  keyTap(
    key,
    modifiers.map((name) => (name === 'command' ? 'control' : name)),
  )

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
