/**
 * Lets the application take this computer for one with Windows, where some gestures exist only. The listener to keys comes first:
 * its package looks for the machine code of the system that it finds. Threads beside the application's own keep the truth.
 */
const { isMainThread } = require('node:worker_threads')

require('uiohook-napi')
if (isMainThread) Object.defineProperty(process, 'platform', { value: 'win32' })
