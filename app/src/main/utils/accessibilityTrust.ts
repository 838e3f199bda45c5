import { systemPreferences } from 'electron'

/** macOS requires this permission to monitor keys and read other applications. This check never prompts the user. */
export function isAccessibilityTrusted(): boolean {
  if (process.platform !== 'darwin') return true
  try {
    return systemPreferences.isTrustedAccessibilityClient(false)
  } catch (error) {
    console.warn('The macOS Accessibility permission cannot be confirmed.', error)
    return false
  }
}
