/** Lets any module request a tray rebuild without importing the tray. */
let rebuildTray: (() => void) | undefined

export function setTrayRebuild(rebuild: () => void): void {
  rebuildTray = rebuild
}

/** Does nothing until the tray exists: its first build reads the current state. */
export function requestTrayUpdate(): void {
  rebuildTray?.()
}
