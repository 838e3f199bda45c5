/** The icon in the notification area or the menu bar. It is all that shows of the application while its windows are hidden. */
import { app, Menu, type NativeImage, nativeTheme, Tray } from 'electron'
import { addRecordingStateListener } from './appState'
import { isAutoLaunchEnabled } from './autoLaunchManager'
import { chooseTrayImage } from './tray/trayImage'
import { buildTrayMenu } from './tray/trayMenu'
import { setTrayRebuild } from './tray/trayUpdates'
import { getWindow } from './windowManager'

let tray: Tray | undefined
let shownImage: NativeImage | string | undefined
let hasUpdate = false
/** Cached: reading it can run `reg`, which must not delay the start of a recording. */
let launchesAtLogin = false

/** Shows the icon and keeps it up to date until the application quits. */
export function createTray(): void {
  launchesAtLogin = isAutoLaunchEnabled()
  shownImage = chooseTrayImage(hasUpdate)
  tray = new Tray(shownImage)
  // On macOS a click opens the menu, and also raises this event.
  if (process.platform !== 'darwin') tray.on('click', toggleMainWindow)
  refreshTray()

  setTrayRebuild(() => {
    launchesAtLogin = isAutoLaunchEnabled()
    refreshTray()
  }, refreshImage)
  addRecordingStateListener(refreshTray)
  nativeTheme.on('updated', refreshImage)
  // Not at "before-quit": a quit that is cancelled after that would leave the application without its icon.
  app.once('will-quit', () => {
    tray?.destroy()
    tray = undefined
  })
}

export function setTrayUpdateAvailable(isAvailable: boolean): void {
  if (isAvailable === hasUpdate) return
  hasUpdate = isAvailable
  console.log(`Tray: Update badge ${hasUpdate ? 'shown' : 'cleared'}.`)
  refreshTray()
}

function refreshTray(): void {
  if (!tray) return
  refreshImage()
  try {
    tray.setToolTip(hasUpdate ? 'Vudedir (update available)' : 'Vudedir')
    tray.setContextMenu(Menu.buildFromTemplate(buildTrayMenu({ hasUpdate, launchesAtLogin })))
  } catch (error) {
    console.error('Failed to update tray menu:', error)
  }
}

function refreshImage(): void {
  const image = chooseTrayImage(hasUpdate)
  if (image === shownImage) return
  try {
    tray?.setImage(image)
    shownImage = image
  } catch (error) {
    console.warn('Tray: Failed to update tray icon image:', error)
  }
}

function toggleMainWindow(): void {
  const window = getWindow('main')
  if (!window) return
  console.log('Tray: Icon clicked. Toggling visibility.')
  if (window.isVisible()) window.hide()
  else window.show()
}
