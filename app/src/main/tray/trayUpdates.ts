/** Lets any module request a tray rebuild without importing the tray. */
let rebuildTray: (() => void) | undefined

export function setTrayRebuild(rebuild: () => void): void {
  rebuildTray = rebuild
}

/** Does nothing until the tray is there: its first build reads the state as it is. */
export function requestTrayUpdate(): void {
  rebuildTray?.()
}
