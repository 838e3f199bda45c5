/**
 * Makes the application believe it runs on Windows, the only platform with certain gestures. The key listener and the
 * library for system calls are loaded first, because their packages pick a native binary by platform. Other threads still
 * see the real platform.
 */
const { execFileSync } = require('node:child_process')
const { isMainThread } = require('node:worker_threads')
const koffi = require('koffi')

require('uiohook-napi')
if (isMainThread) Object.defineProperty(process, 'platform', { value: 'win32' })

const xdotool = (...args) => Number(execFileSync('xdotool', args.map(String)))

/** The functions of user32.dll that the application calls. */
const user32 = {
  GetForegroundWindow: () => xdotool('getactivewindow'),
  SetForegroundWindow: (window) => xdotool('windowactivate', '--sync', window),
  GetWindowThreadProcessId(window, owner) {
    owner[0] = xdotool('getwindowpid', window)
  },
}

koffi.load = () => ({ func: (declaration) => user32[/(\w+)\(/.exec(declaration)[1]] })
