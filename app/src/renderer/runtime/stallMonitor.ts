/** A developer switch in the window storage that logs what blocks the window's main thread. */
export function isStallMonitorEnabled(): boolean {
  try {
    return window.localStorage.getItem('vudedir_stall_monitor') === '1'
  } catch {
    return false
  }
}
