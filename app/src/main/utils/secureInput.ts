import { macCalls } from './macCalls'

/**
 * Returns a check whether macOS hides typed letters from other programs, as in a password field. It still reports modifiers there, so
 * that a character typed with Option looks like a tap.
 */
export function loadSecureInputCheck(): () => boolean {
  if (process.platform !== 'darwin') return () => false
  try {
    const { isSecureInput } = macCalls()
    return () => isSecureInput() !== 0
  } catch (error) {
    console.warn('Gestures cannot be ignored in password fields.', error)
    return () => false
  }
}
