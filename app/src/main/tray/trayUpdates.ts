/** Lets any module request a tray rebuild without importing the tray. */
let rebuildTray: (() => void) | undefined
let refreshTrayImage: (() => void) | undefined

export function setTrayRebuild(rebuild: () => void, refreshImage?: () => void): void {
  rebuildTray = rebuild
  refreshTrayImage = refreshImage
}

/** Does nothing until the tray exists: its first build reads the current state. */
export function requestTrayUpdate(): void {
  rebuildTray?.()
}

/** Much cheaper than a rebuild. */
export function requestTrayImageUpdate(): void {
  refreshTrayImage?.()
}
