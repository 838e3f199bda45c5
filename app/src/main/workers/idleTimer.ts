export const IDLE_UNLOAD_MS = 10 * 60_000

/** A loaded model takes much memory, so its worker ends after a while without use. */
export function createIdleTimer(onIdle: () => void) {
  let timer: NodeJS.Timeout | undefined
  return {
    restart(): void {
      clearTimeout(timer)
      timer = setTimeout(onIdle, IDLE_UNLOAD_MS).unref()
    },
    stop: () => clearTimeout(timer),
  }
}
