/** Pages and main process must come to the same answer, since both place the same button and show the same hotkeys. */
export const isWindows = runsOn('win32', 'WIN')
export const isMac = runsOn('darwin', 'MAC')

function runsOn(processName: NodeJS.Platform, inBrowserName: string): boolean {
  if (typeof process !== 'undefined' && process.platform) return process.platform === processName
  return navigator.platform.toUpperCase().includes(inBrowserName)
}
