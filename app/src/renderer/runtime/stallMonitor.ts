/** A developer's switch in the window storage: what holds up the window is then written to the log. */
export function isStallMonitorEnabled(): boolean {
  try {
    return window.localStorage.getItem('vudedir_stall_monitor') === '1'
  } catch {
    return false
  }
}
