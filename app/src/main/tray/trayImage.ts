import path from 'node:path'
import { app, type NativeImage, nativeTheme } from 'electron'
import { errorMessage } from '../../shared/errors'
import { createMacTrayIconWithBadge } from '../macTrayIcon'
import { writeFileAtomically } from '../storage/writeFileAtomically'
import { windowsCalls } from '../utils/windowsCalls'
import { drawWindowsTrayIcon } from '../windowsTrayIcon'

const MAC_TEMPLATE = 'system_tray_logo_smallTemplate.png'
const WINDOWS_LOGO = 'appx/Square44x44Logo.targetsize-256_altform-unplated.png'

const CURRENT_USER = 0x80000001 | 0
const THEMES = 'Software\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize'
const ONLY_A_NUMBER = 0x10

/** Null for an image that could not be drawn or saved, which is not tried again at each change of the tray. */
const drawn = new Map<string, NativeImage | string | null>()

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

function windowsIcon(badge: boolean) {
  const dark = isTaskbarDark()
  return drawOnce(`tray${badge ? '-update' : ''}${dark ? '' : '-light'}.ico`, (name) => {
    const icon = drawWindowsTrayIcon(asset(WINDOWS_LOGO), { dark, badge })
    return icon && saveIcon(name, icon)
  })
}

/** The taskbar has a theme of its own, unless a contrast theme colours everything. */
const isTaskbarDark = () =>
  nativeTheme.inForcedColorsMode ? nativeTheme.shouldUseInvertedColorScheme : !isTaskbarLight()

/** Electron's answer is the applications' theme until that changes, and can be an outdated one afterwards. */
function isTaskbarLight(): boolean {
  const value = Buffer.alloc(4)
  try {
    const { getRegistryValue } = windowsCalls()
    getRegistryValue(CURRENT_USER, THEMES, 'SystemUsesLightTheme', ONLY_A_NUMBER, null, value, [value.length])
  } catch (error) {
    console.warn('Tray: The theme of the taskbar is unknown.', errorMessage(error))
  }
  return value.readUInt32LE() !== 0
}

/** Returns the file's path, or null when it cannot be written. */
function saveIcon(name: string, content: Buffer): string | null {
  const file = path.join(app.getPath('userData'), name)
  try {
    writeFileAtomically(file, content)
    return file
  } catch (error) {
    console.warn('Tray: Failed to save the icon:', error)
    return null
  }
}

function drawOnce(name: string, draw: (name: string) => NativeImage | string | null): NativeImage | string | null {
  if (!drawn.has(name)) drawn.set(name, draw(name))
  return drawn.get(name) ?? null
}
