/**
 * Makes the application believe it runs on Windows, the only platform with certain gestures. The key listener is loaded
 * first, because its package picks a native binary by platform. Other threads still see the real platform.
 */
const { isMainThread } = require('node:worker_threads')

require('uiohook-napi')
if (isMainThread) Object.defineProperty(process, 'platform', { value: 'win32' })
