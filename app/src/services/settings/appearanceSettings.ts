/** How the main window looks on this device. */
import { oneOf, onOff, setting } from './setting'

export type ThemeMode = 'light' | 'dark'

/** Undefined until the user has chosen one. */
export const { get: getThemeChoice, save: saveThemeChoice } = setting<ThemeMode | undefined>({
  key: 'vudedir_theme',
  scope: 'device',
  stored: 'text',
  fallback: undefined,
  read: oneOf(['light', 'dark']),
})

export const { get: getSidebarOpen, save: saveSidebarOpen } = setting<boolean>({
  key: 'sidebar:state',
  scope: 'device',
  stored: 'text',
  fallback: true,
  ...onOff,
})
