/** Sends keys to the focused application through the first injector that works. The key listener ignores them. */
import { wait } from '../../utils/wait'
import { isAccessibilityTrusted } from './accessibilityTrust'
import { muteInputListeners } from './inputInjectionMute'
import { createRobotInjector, type KeyInjector, type KeyRobot, loadHookInjector, loadKeyRobot } from './keyInjectors'
import { isModifierHeld } from './physicalModifierState'
import { sendThroughSystem } from './systemKeySender'

/** The system key sender runs in a child process, so the timing of its keys is unpredictable. */
const SHELL_FALLBACK_MUTE_MS = 2000
const PASTE_MODIFIER_SETTLE_MS = 20
const LONGEST_WAIT_FOR_USER_MS = 300
const MODIFIERS = ['control', 'alt', 'shift', 'command']

/** In fallback order. Empty before `setupKeyInjection`, and when the native packages are missing. */
let injectors: KeyInjector[] = []
let robot: KeyRobot | undefined

export async function setupKeyInjection(): Promise<void> {
  const hookInjector = await loadHookInjector()
  robot = await loadKeyRobot()
  injectors = [hookInjector, robot && createRobotInjector(robot)].filter((injector) => injector !== undefined)
}

/** Returns whether the chord was sent. */
export async function sendKeyCombo(key: string, modifiers: readonly string[]): Promise<boolean> {
  // Try even without the permission: the attempt is what makes macOS prompt the user for it.
  if (!(await pressChord(key, modifiers))) return false
  if (isAccessibilityTrusted()) return true
  console.error('KeyboardShortcuts: macOS drops keystrokes without the Accessibility permission.')
  return false
}

async function pressChord(key: string, modifiers: readonly string[]): Promise<boolean> {
  muteInputListeners()
  for (const injector of injectors) {
    try {
      if (injector.tap(key, modifiers)) return true
    } catch (error) {
      console.error(`KeyboardShortcuts: Failed to send ${[...modifiers, key].join('+')}.`, error)
    }
  }
  muteInputListeners(SHELL_FALLBACK_MUTE_MS)
  try {
    await sendThroughSystem(key, modifiers)
    muteInputListeners()
    return true
  } catch (error) {
    console.error('KeyboardShortcuts: Failed to run fallback keystroke.', error)
    return false
  }
}

/** The triggering hotkey may still be held, so callers must release its modifiers first. */
export const sendCopyShortcut = (): Promise<boolean> => sendKeyCombo('c', [commandModifier()])

export async function sendPasteShortcut(): Promise<boolean> {
  // Paste releases all modifiers, which would break a hotkey that the user is just pressing. Wait briefly for them.
  const end = performance.now() + LONGEST_WAIT_FOR_USER_MS
  while (MODIFIERS.some((modifier) => isModifierHeld(modifier)) && performance.now() < end) await wait(10)

  const conflicting = MODIFIERS.filter((modifier) => modifier !== commandModifier())
  if (releaseHeldModifiers(conflicting) > 0) await wait(PASTE_MODIFIER_SETTLE_MS)
  return sendKeyCombo('v', [commandModifier()])
}

const commandModifier = () => (process.platform === 'darwin' ? 'command' : 'control')

/** Returns the number of modifiers released. */
export function releaseHeldModifiers(modifiers: readonly string[]): number {
  if (!injectors.length) return 0
  const held = modifiers.filter(shouldReleaseModifier)
  held.forEach(releaseModifier)
  return held.length
}

/**
 * On Windows, a release without a press can open a menu (Alt does). So only held modifiers are released or, when the
 * state is unknown, only those whose release is harmless.
 */
function shouldReleaseModifier(modifier: string): boolean {
  if (process.platform !== 'win32') return true
  return isModifierHeld(modifier) ?? modifier !== 'alt'
}

function releaseModifier(modifier: string): void {
  if (!injectors.length) return
  muteInputListeners()
  for (const injector of injectors) {
    try {
      if (injector.release(modifier)) return
    } catch (error) {
      console.warn(`KeyboardShortcuts: Failed to release modifier "${modifier}"`, error)
    }
  }
}

/** Types a text key by key, on Windows only. Insertions use the clipboard instead. */
export function typeText(text: string): boolean {
  if (process.platform !== 'win32' || !robot) return false
  muteInputListeners(Math.min(3000, Math.max(1000, 12 * text.length)))
  try {
    robot.typeString(text)
    return true
  } catch (error) {
    console.error('KeyboardShortcuts: Failed to type the text.', error)
    return false
  }
}
