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

const KEYS = { 45: 'Insert', 160: 'Shift_L', 162: 'Control_L', 164: 'Alt_L' }
const INPUT_SIZE = 40
const KEY_UP = 2

/** The functions of Windows that the application calls. The others find nothing. */
const windows = {
  GetForegroundWindow: () => xdotool('getactivewindow'),
  SetForegroundWindow: (window) => xdotool('windowactivate', '--sync', window),
  GetWindowThreadProcessId(window, owner) {
    owner[0] = xdotool('getwindowpid', window)
    return 0
  },
  PostMessageW: () => 1,
  SendInput(count, inputs) {
    const actions = Array.from({ length: count }, (_, i) => {
      const code = inputs.readUInt16LE(i * INPUT_SIZE + 8)
      const isUp = inputs.readUInt32LE(i * INPUT_SIZE + 12) & KEY_UP
      return [isUp ? 'keyup' : 'keydown', KEYS[code] ?? String.fromCharCode(code).toLowerCase()]
    })
    xdotool(...actions.flat())
    return count
  },
}

koffi.load = () => ({ func: (declaration) => windows[/(\w+)\(/.exec(declaration)[1]] ?? (() => 0) })
