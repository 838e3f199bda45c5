import type { BrowserWindow } from 'electron'
import { isQuitting } from '../lifecycle/quitting'

const CRASH_LOOP_MS = 10_000

/** Reloads the page when its process dies, unless it is crashing in a loop. */
export function reloadPageAfterCrash(window: BrowserWindow, name: string): void {
  let crashedAt = Number.NEGATIVE_INFINITY
  window.webContents.on('render-process-gone', (_event, { reason }) => {
    if (isQuitting()) return
    const isCrashLoop = performance.now() - crashedAt < CRASH_LOOP_MS
    crashedAt = performance.now()
    console.error(`${name} page is gone (${reason}). ${isCrashLoop ? 'Not loading it again.' : 'Loading it again.'}`)
    if (isCrashLoop) return
    // The event fires while the old process is still being torn down.
    setImmediate(() => {
      if (!window.isDestroyed()) window.webContents.reload()
    })
  })
}
