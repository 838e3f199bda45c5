import path from 'node:path'
import { app, type NativeImage, nativeTheme } from 'electron'
import { createMacTrayIconWithBadge } from '../macTrayIcon'
import { createWindowsTrayIcon } from '../windowsTrayIcon'

const MAC_TEMPLATE = 'system_tray_logo_smallTemplate.png'
const WINDOWS_LOGO = 'appx/Square44x44Logo.targetsize-256_altform-unplated.png'

const drawn = new Map<string, NativeImage>()

const asset = (name: string) => path.join(app.getAppPath(), 'assets', name)

/** An image or the path of one. The same state gives the same value, so that the tray can tell when nothing changed. */
export function chooseTrayImage(hasUpdate: boolean): NativeImage | string {
  if (process.platform === 'darwin') return (hasUpdate && macBadge()) || asset(MAC_TEMPLATE)
  if (process.platform !== 'win32') return asset('system_tray_logo.ico')
  return (hasUpdate && windowsIcon(true)) || windowsIcon(false) || asset('system_tray_logo-256-NEWSCALE.ico')
}

function macBadge() {
  const dark = nativeTheme.shouldUseDarkColors
  return drawOnce(dark ? 'dark' : 'light', () => createMacTrayIconWithBadge(asset(MAC_TEMPLATE), { dark }))
}

const windowsIcon = (badge: boolean) =>
  drawOnce(badge ? 'badged' : 'plain', () => createWindowsTrayIcon(asset(WINDOWS_LOGO), { badge }))

function drawOnce(name: string, draw: () => NativeImage | null): NativeImage | null {
  const image = drawn.get(name) ?? draw()
  if (image) drawn.set(name, image)
  return image
}
