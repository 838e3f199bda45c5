import { systemPreferences } from 'electron'
import { macCalls } from './macCalls'

const IN_THE_SESSION = 1
const LAST = 1
const MAY_CHANGE_EVENTS = 0
/** No key or click is among them, so the tap holds nothing back. */
const ONLY_NULL_EVENTS = 1

/** Until then, a failure says nothing about the permission. */
let hasCreatedTap = false

/** macOS requires this permission to monitor keys and read other applications. This check never prompts the user. */
export function isAccessibilityTrusted(): boolean {
  if (process.platform !== 'darwin') return true
  try {
    return systemPreferences.isTrustedAccessibilityClient(false) && !isEventTapRefused()
  } catch (error) {
    console.warn('The macOS Accessibility permission cannot be confirmed.', error)
    return false
  }
}

/** Once the user has removed the running application from the list, macOS goes on calling it trusted, but gives it no events. */
function isEventTapRefused(): boolean {
  try {
    const { createEventTap, invalidatePort, release } = macCalls()
    const tap = createEventTap(IN_THE_SESSION, LAST, MAY_CHANGE_EVENTS, ONLY_NULL_EVENTS, () => null, null)
    if (!tap) return hasCreatedTap
    hasCreatedTap = true
    invalidatePort(tap)
    release(tap)
  } catch {
    // Without the package for these calls, macOS' answer has to do.
  }
  return false
}
