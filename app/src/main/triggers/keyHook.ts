import { createRequire } from 'node:module'
import type { uIOhook } from 'uiohook-napi'
import { errorMessage } from '../../shared/errors'

/** Reports every key and mouse button, whichever application has the focus. */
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
