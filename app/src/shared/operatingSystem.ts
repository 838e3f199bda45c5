/** Works in both the pages and the main process, which must agree on the button's geometry and the hotkeys. */
export const isWindows = runsOn('win32', 'WIN')
export const isMac = runsOn('darwin', 'MAC')

function runsOn(processName: NodeJS.Platform, inBrowserName: string): boolean {
  if (typeof process !== 'undefined' && process.platform) return process.platform === processName
  return navigator.platform.toUpperCase().includes(inBrowserName)
}
