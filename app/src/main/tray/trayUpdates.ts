/** Whoever changes something that the tray shows asks for a new tray here, without knowing who builds it. */
let rebuildTray: (() => void) | undefined

export function setTrayRebuild(rebuild: () => void): void {
  rebuildTray = rebuild
}

/** Does nothing until the tray is there: its first build reads the state as it is. */
export function requestTrayUpdate(): void {
  rebuildTray?.()
}
