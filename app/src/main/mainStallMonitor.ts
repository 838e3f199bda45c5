import { app } from 'electron'

const TICK_MS = 50
const STALL_MS = 80

let timer: NodeJS.Timeout | undefined

/** Logs stalls of the main event loop, which delay every window and every dictation. */
export function startMainStallMonitor(): void {
  if (timer || (app.isPackaged && process.env.VUDEDIR_STALL_MONITOR !== '1')) return
  let expectedAt = performance.now() + TICK_MS
  timer = setInterval(() => {
    const now = performance.now()
    const blockedMs = Math.round(now - expectedAt)
    expectedAt = now + TICK_MS
    if (blockedMs >= STALL_MS)
      console.info(`[LIVE_TIMING] MAIN_STALL ${JSON.stringify({ blockedMs, endedAt: Date.now() })}`)
  }, TICK_MS)
  timer.unref()
  console.info('[mainStallMonitor] started')
}
