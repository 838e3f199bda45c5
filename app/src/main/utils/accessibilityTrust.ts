import { systemPreferences } from 'electron'

/** macOS lets an application listen to keys and read other applications only once the user allows it. Nobody is asked here. */
export function isAccessibilityTrusted(): boolean {
  if (process.platform !== 'darwin') return true
  try {
    return systemPreferences.isTrustedAccessibilityClient(false)
  } catch (error) {
    console.warn('The macOS Accessibility permission cannot be confirmed.', error)
    return false
  }
}
