import { once } from 'node:events'
import { createRequire } from 'node:module'
import { Worker } from 'node:worker_threads'
import type { uIOhook } from 'uiohook-napi'
import { errorMessage } from '../../shared/errors'

/**
 * Reports every key and mouse button, whichever application has the focus.
 *
 * On macOS the hook's thread holds back each key press until the main thread has looked the key up. Whatever blocks the
 * main thread therefore delays typing everywhere, and a main thread that waits for the hook to stop can wait for ever. So
 * there the hook runs on, without listeners, until another thread stops it.
 */
export type KeyHook = Pick<typeof uIOhook, 'on' | 'removeAllListeners' | 'start' | 'stop'>

let hook: KeyHook | null | undefined

/** Returns null when the native package cannot be loaded. Hotkeys work without it. */
export function loadKeyHook(): KeyHook | null {
  if (hook !== undefined) return hook
  const runtime = process.windowsStore ? 'Windows Store runtime' : 'this runtime'
  try {
    hook = (createRequire(import.meta.url)('uiohook-napi') as typeof import('uiohook-napi')).uIOhook
    if (process.windowsStore) console.log(`Double tap listener enabled in ${runtime}.`)
  } catch (error) {
    hook = null
    console.warn(`Double tap listener unavailable in ${runtime}; disabling double tap feature.`, errorMessage(error))
  }
  return hook
}

/**
 * Stops the macOS hook from another thread, before an exit or when the Accessibility permission is withdrawn. Returns undefined when
 * there is nothing to stop, as at a second call: a quit for an update must not be held up again.
 */
export function stopMacKeyHook(): Promise<unknown> | undefined {
  if (process.platform !== 'darwin' || !hook) return undefined
  hook = undefined
  const binary = createRequire(import.meta.url)
    .resolve(`uiohook-napi/prebuilds/darwin-${process.arch}/uiohook-napi.node`)
    // Other threads cannot read inside the application's archive.
    .replace('app.asar', 'app.asar.unpacked')
  const thread = new Worker("require(require('node:worker_threads').workerData).stop()", {
    eval: true,
    workerData: binary,
  })
  return once(thread, 'exit')
}
